// Hands the end of a visit to the app that waits in another window, when its pages were on another origin and one of them
// has cut the tie.

const visits = new BroadcastChannel('visits')
let isHeard = false
visits.onmessage = () => {
  isHeard = true
  close()
}
const url = location.hash.slice(1)
// Anybody can lead here. The app knows its own sign-in by a secret, and the back end knows who has linked an account.
if (/^tolvane:\/\/return_(signin|connect)\?/.test(url)) visits.postMessage({ url })
history.replaceState(null, '', location.pathname)
setTimeout(() => isHeard || location.replace(`/#return=${encodeURIComponent(url)}`), 1500)
