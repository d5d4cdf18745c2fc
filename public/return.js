// Hands the answer of a sign-in to the app that waits in another window, when its pages were on another origin and one of
// them has cut the tie.

const visits = new BroadcastChannel('visits')
let isHeard = false
visits.onmessage = () => {
  isHeard = true
  close()
}
const url = location.hash.slice(1)
// Anybody can lead here, and only a sign-in holds a secret by which the app knows its own.
if (url.startsWith('tolvane://return_signin?')) visits.postMessage({ url })
history.replaceState(null, '', location.pathname)
setTimeout(() => isHeard || location.replace('/'), 1500)
