import { emitter } from '../core/emitter'
import type { Outside } from '../outside/system/outside'
import type { Message, Sharing } from '../outside/system/sharing'
import type { DeviceScript } from './script'

export function doubleOfOutside(script: DeviceScript) {
  const { addListener, emit } = emitter<{ link: [string]; sms: [string] }>()
  const opened: string[] = []
  const copied: string[] = []
  const open = async (address: string) => void opened.push(address)

  function signInReturn(url: string) {
    const [path = '', query] = url.split('?')
    const [, person] = Object.entries(script.signIn ?? {}).find(([name]) => path.endsWith(`/${name}`)) ?? []
    return person && `tolvane://return_signin?${query}&${new URLSearchParams(person)}`
  }

  const system: Outside = {
    async launchLink() {
      const { launch = 'tolvane://', params = {} } = script.links ?? {}
      const fragment = new URLSearchParams(
        Object.entries(params).map(([name, value]) => [name, String(value)]),
      )
      return (typeof launch === 'string' ? launch : launch.uri) + (fragment.size > 0 ? `#${fragment}` : '')
    },
    watchLinks: (onLink) => addListener('link', onLink),
    forgetLink() {},
    openableForm: async (_address, webForm) => webForm,
    open,
    showPage: open,
    async visit({ url, endsAt }) {
      opened.push(url)
      const end =
        signInReturn(url) ?? (typeof script.visit === 'function' ? await script.visit(url) : script.visit)
      return end && endsAt(end) ? end : null
    },
    isInStore: () => true,
    openStore: async () => {},
    copy: async (text) => void copied.push(text),
    shareTargets: async () => ({
      facebook: true,
      whatsapp: true,
      messenger: true,
      twitter: true,
      instagram: true,
      email: true,
      sms: true,
      nativeShare: true,
    }),
    readSmsCode: () => new Promise((resolve) => addListener('sms', resolve)),
  }
  const shared: (Partial<Message> & { channel: keyof Sharing })[] = []
  const shareBy = (channel: keyof Sharing) => async (message: Partial<Message>) => {
    shared.push({ channel, ...message })
    return script.share?.[channel] ?? true
  }
  const sharing: Sharing = {
    native_share: shareBy('native_share'),
    email: shareBy('email'),
    sms: shareBy('sms'),
    whatsapp: shareBy('whatsapp'),
    messenger: shareBy('messenger'),
    picture: (url) => shareBy('picture')({ url }),
  }
  const controls = {
    /** What was handed to the system for sharing. Channels that are web pages show in `opened`. */
    shared,
    /** The addresses that were handed to the browser or to another app. */
    opened,
    copied,
    links: { open: (address: string) => emit('link', address) },
    receiveSmsCode: (code: string) => emit('sms', code),
  }
  return { system, sharing, controls }
}
