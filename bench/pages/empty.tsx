// The least that this stack can show: what the start of the app is measured against.
import { registerRootComponent } from 'expo'
import { useLayoutEffect } from 'react'
import { Text } from 'react-native'

function EmptyPage() {
  useLayoutEffect(() => {
    document.getElementById('splash')?.remove()
    performance.mark('EmptyPage#ready')
  }, [])
  return <Text>Hello</Text>
}

registerRootComponent(EmptyPage)
