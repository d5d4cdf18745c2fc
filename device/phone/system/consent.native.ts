import type { PermissionResponse } from 'expo'
import { Camera } from 'expo-camera'
import * as Contacts from 'expo-contacts'
import { ActivityAction, startActivityAsync } from 'expo-intent-launcher'
import * as Location from 'expo-location'
import * as Notifications from 'expo-notifications'
import { Linking } from 'react-native'
import type { AskedKind, Consent, PermissionState } from './consent'

type Question = () => Promise<PermissionResponse>

const QUESTIONS: Record<AskedKind, [check: Question, ask: Question]> = {
  location: [Location.getForegroundPermissionsAsync, Location.requestForegroundPermissionsAsync],
  camera: [Camera.getCameraPermissionsAsync, Camera.requestCameraPermissionsAsync],
  microphone: [Camera.getMicrophonePermissionsAsync, Camera.requestMicrophonePermissionsAsync],
  contact: [Contacts.getPermissionsAsync, Contacts.requestPermissionsAsync],
  pushNotification: [Notifications.getPermissionsAsync, Notifications.requestPermissionsAsync],
}

function stateOf({ granted, status, canAskAgain }: PermissionResponse): PermissionState {
  if (granted) return 'PERMISSION_GRANTED'
  if (status === 'undetermined') return 'PERMISSION_NOT_KNOW'
  return canAskAgain ? 'PERMISSION_DENIED' : 'PERMISSION_NEVER_ASK_AGAIN'
}

export const consent: Consent = {
  check: async (kind) => stateOf(await QUESTIONS[kind][0]()),
  ask: async (kind) => stateOf(await QUESTIONS[kind][1]()),
  async openSettings(page) {
    await (page === 'location'
      ? startActivityAsync(ActivityAction.LOCATION_SOURCE_SETTINGS)
      : Linking.openSettings())
    return true
  },
}
