import type { RecordOf } from '../../../contract/records'
import { runAfterInteractions } from '../../../device/screen/interactions'
import { action, type Thunk } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import type { AppStore, RootState } from '../../store/currentStore'
import { eventBus } from '../../store/eventBus'
import { ACTION_USER_LOGIN, ACTION_USER_LOGIN_CANCELLED } from '../../store/eventNames'
import { pressed } from '../../store/pressed'
import { DIALOG_STEP_INTERVAL } from '../../store/vocabulary/limits'
import type { PendingAuthAction } from './authPendingAction'

/**
 * `WITH_NAME` also lets somebody without an account pass, once they have given a name. Every other level needs an
 * account.
 */
export const AUTH_LEVEL = { LOGGEDIN: 0, WITH_NAME: 1, ANONYMOUS: 2 } as const
export type AuthLevel = (typeof AUTH_LEVEL)[keyof typeof AUTH_LEVEL]

export interface NameDialogOptions {
  /** Runs after the dialog has emitted `ACTION_USER_LOGIN_CANCELLED`. */
  onCancel?: () => void
  noDismiss?: boolean
}

export interface LoginDialogOptions extends NameDialogOptions {
  showSearchAlertSlide?: boolean
  fromMutualAid?: boolean
}

export interface NameDialogContext {
  seller?: RecordOf<'tolvane_user'> | null
}

// The dialogs import the account's actions, so the actions cannot import the dialogs: they ask for them on the event
// bus.
export const LOGIN_DIALOG_REQUESTED = 'login_dialog_requested'
export const NAME_DIALOG_REQUESTED = 'name_dialog_requested'

declare module '../../store/eventBus' {
  interface BusEvents {
    [LOGIN_DIALOG_REQUESTED]: [options: LoginDialogOptions, via?: string]
    [NAME_DIALOG_REQUESTED]: [options: NameDialogOptions, context: NameDialogContext]
  }
}

export const showLogin =
  (options: LoginDialogOptions = {}, via?: string): Thunk =>
  () =>
    eventBus.emit(LOGIN_DIALOG_REQUESTED, options, via)

export const showNameDialog =
  (options: NameDialogOptions = {}, context: NameDialogContext = {}): Thunk =>
  () =>
    eventBus.emit(NAME_DIALOG_REQUESTED, options, context)

const onAuthActionNotAuthenticated = ({
  args = [],
  shouldResumeAction = true,
  ...stopped
}: Partial<PendingAuthAction> & { shouldResumeAction?: boolean }) =>
  action(ActionTypes.ON_AUTH_ACTION_NOT_AUTHENTICATED, { ...stopped, args, shouldResumeAction })

const onPendingAuthActionsConsumed = () => action(ActionTypes.ON_PENDING_AUTH_ACTIONS_CONSUMED)

const onUserCancelLogin = () => action(ActionTypes.USER_LOGIN_CANCELLED)

export interface GateOptions {
  /** Where the request for a login came from, for analytics. */
  via: string | undefined
  /** Whether the stopped action runs after the login. It does unless told otherwise. */
  shouldResumeAction?: boolean
  /** Runs each time the gate stops the action. */
  onAuthActionNotAuthenticated?: () => void
  /** For the name dialog. */
  context?: NameDialogContext
}

interface AuthRequirement extends GateOptions {
  minAuthLevel?: AuthLevel
  dialog?: Omit<LoginDialogOptions, 'onCancel'>
}

const meets = ({ privUser }: RootState, level?: AuthLevel) =>
  privUser.loggedIn || (level === AUTH_LEVEL.WITH_NAME && Boolean(privUser.fullName))

/** Runs `run` at once when the person may; otherwise parks it and asks them to log in or give a name. */
export const requireAuth =
  (requirement: AuthRequirement, run?: () => unknown): Thunk<unknown> =>
  (dispatch, getState) => {
    const { via, minAuthLevel, shouldResumeAction, context, dialog } = requirement
    if (meets(getState(), minAuthLevel)) return pressed(run?.())

    // The level is checked again, since a new anonymous session counts as a login too.
    const resume = () => meets(getState(), minAuthLevel) && run?.()
    const park = () => {
      requirement.onAuthActionNotAuthenticated?.()
      dispatch(onAuthActionNotAuthenticated({ action: resume, shouldResumeAction }))
    }
    const askForName = () => {
      // Cancelling the login has just dropped the parked action, so it is parked again.
      park()
      setTimeout(() => dispatch(showNameDialog({}, context)), DIALOG_STEP_INTERVAL)
    }
    park()
    const onCancel = minAuthLevel === AUTH_LEVEL.WITH_NAME ? askForName : undefined
    dispatch(showLogin({ ...dialog, onCancel }, via))
  }

export const authAction = {
  requireAuth,
  onAuthActionNotAuthenticated,
  onPendingAuthActionsConsumed,
  onUserCancelLogin,
}

/** Runs the parked actions after a login and drops them after a cancelled one. Returns how to stop. */
export function watchParkedActions({ dispatch, getState }: AppStore): () => void {
  const replay = () => {
    const { pendingActions } = getState().authPendingAction
    // The parked actions are dropped before they run, so that a second report of the same login does not run them
    // again.
    dispatch(onPendingAuthActionsConsumed())
    for (const parked of pendingActions) {
      // Each action runs as a task of its own, so that one that fails does not keep the others from running.
      void runAfterInteractions(() => {
        const { isLoadedFromRemote, activeState } = getState().privUser
        if (isLoadedFromRemote && activeState === 'active') pressed(parked.action?.(...parked.args))
      })
    }
  }
  const subscriptions = [
    eventBus.addListener(ACTION_USER_LOGIN, replay),
    eventBus.addListener(ACTION_USER_LOGIN_CANCELLED, () => dispatch(onUserCancelLogin())),
  ]
  return () => {
    for (const subscription of subscriptions) subscription.remove()
  }
}
