import type { Reply } from '../http/reply'
import { Html, html } from './html'
import { PAGE_SCRIPT_PATH } from './pageScript'

const style = new Html(`
  * { box-sizing: border-box }
  body { margin: 0; background: #f5f5f7; color: #262626;
    font: 17px/1.5 system-ui, -apple-system, Roboto, Arial, sans-serif }
  header { padding: 16px 20px 48px; background: #ff6765; text-align: center }
  header a { color: #fff; font-size: 26px; font-weight: 700; letter-spacing: -0.5px; text-decoration: none }
  main { width: calc(100% - 24px); max-width: 600px; margin: -32px auto 32px; padding: 24px 20px;
    border-radius: 10px; background: #fff; box-shadow: 0 2px 12px #00000014; overflow-wrap: anywhere }
  h1 { margin: 0 0 12px; font-size: 26px; line-height: 1.2 }
  h2 { margin: 24px 0 4px; font-size: 20px; line-height: 1.3 }
  p { margin: 12px 0 }
  a { color: #c93532 }
  label { display: block; margin: 16px 0 4px; font-size: 14px; font-weight: 600 }
  input:not([type=checkbox]), select, textarea { width: 100%; padding: 12px; border: 1px solid #949494;
    border-radius: 5px; font: inherit; font-size: 17px; font-weight: 400 }
  button, .button { display: block; width: 100%; margin: 16px 0 0; padding: 12px; border: 0; border-radius: 5px;
    background: #ff6765; color: #fff; font: inherit; font-size: 20px; font-weight: 700; text-align: center;
    text-decoration: none; cursor: pointer }
  .secondary { background: #ededf0; color: #262626; font-size: 17px }
  :focus-visible { outline: 2px solid #262626; outline-offset: 2px }
  article { margin-top: 16px; padding-top: 16px; border-top: 1px solid #e5e5e8 }
  .quiet { color: #6b6b70; font-size: 14px }
  .chip { padding: 4px 12px; border-radius: 17px; background: #ededf0; font-size: 12px; font-weight: 700 }
  .problem { padding: 12px; border-radius: 5px; background: #fff0f0; color: #a32220 }
  .emblem { display: block; width: 80px; margin: 8px auto 20px; border-radius: 50%; background: #fff0f0;
    fill: none; stroke: #ff6765; stroke-width: 1.75; stroke-linecap: round; stroke-linejoin: round }
  .emblem.check { background: #e6f6ec; stroke: #1f8a4c; stroke-width: 2.5 }
  main:has(.emblem) { max-width: 420px }
  .emblem ~ h1, .emblem ~ p, .emblem ~ form p { text-align: center }
  .choice { display: flex; align-items: center; gap: 12px; margin-top: 8px; padding: 8px 12px;
    border: 1px solid #e5e5e8; border-radius: 10px; background: #fff; color: inherit; font-size: 17px;
    line-height: 1.3; text-align: left }
  button.choice:hover { background: #f5f5f7 }
  .choice img { width: 44px; height: 44px; border-radius: 50% }
  .choice.still img { width: 56px; height: 56px; border-radius: 5px; object-fit: cover }
  .choice .quiet, .tick { font-weight: 400 }
  .tick { display: flex; align-items: center; gap: 8px }
  .tick input { width: 20px; height: 20px; margin: 0; accent-color: #c93532 }
  .lines { white-space: pre-wrap }
`)

/** A page for people in the one layout. Its classes: button, secondary, quiet, chip, problem, choice, tick, lines. */
export const page = (title: string, content: Html, status = 200, emblem?: Html): Reply => ({
  status,
  headers: {
    'Content-Type': 'text/html; charset=utf-8',
    'Cache-Control': 'no-store',
    // The address of a page may hold a one-time code.
    'Referrer-Policy': 'no-referrer',
  },
  body: html`<!doctype html>
<html lang="en">
  <head>
    <meta charset="utf-8">
    <meta name="viewport" content="width=device-width, initial-scale=1">
    <meta name="theme-color" content="#ff6765">
    <title>${title} · Tolvane</title>
    <style>${style}</style>
    <script type="module" src="${PAGE_SCRIPT_PATH}"></script>
  </head>
  <body>
    <header><a href="/">Tolvane</a></header>
    <main>${emblem}<h1>${title}</h1>${content}</main>
  </body>
</html>`.markup,
})

export const failedPage = () =>
  page('Something went wrong', html`<p>Please try again in a few minutes.</p>`, 500)

export const notFoundPage = () =>
  page('Nothing here', html`<p>This page does not exist.</p><a class="button" href="/">Open Tolvane</a>`, 404)
