// Hands the answer of a visit to the app that waits in another window, when the pages of the visit were on another origin
// and one of them has cut the tie.

const visits = new BroadcastChannel('visits')
let isHeard = false
visits.onmessage = () => {
  isHeard = true
  close()
}
visits.postMessage({ url: location.hash.slice(1) })
history.replaceState(null, '', location.pathname)
setTimeout(() => isHeard || location.replace('/'), 1500)
