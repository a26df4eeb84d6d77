import { handleExpiredSession } from '../../kit/context/index.ts'
import { getSession } from '../../lib/session.ts'
import { localStore, STORAGE_KEYS } from '../../lib/storage.ts'
import type { ChatPorts, FollowupState, VoicePort } from './ports.ts'

const noop = () => {}

/** Voice output that does nothing, for apps in which it isn't available. */
export const NO_VOICE: VoicePort = {
  isOn: () => false,
  begin: noop,
  progress: noop,
  reportActivity: noop,
  feed: noop,
  disconnected: noop,
  fail: noop,
  stop: noop,
  abortTranscription: noop,
}

/** State of the follow-ups if the user can't send any to running requests. */
export const NO_FOLLOWUPS: FollowupState = {
  enabled: false,
  isActive: false,
  isPosting: false,
  runs: [],
  error: '',
  unconfirmedText: '',
  deliveredText: '',
}

const getPreferredModel = () =>
  localStore.read(STORAGE_KEYS.model) ?? getSession().user?.preferred_model ?? ''

/** Placeholders for features that aren't connected to the chat engine. */
export const DEFAULT_PORTS: ChatPorts = {
  goToSignIn: handleExpiredSession,
  getPanelContext: () => ({ context: '{}' }),
  flushObservations: () => Promise.resolve(),
  waitForPaint: () => Promise.resolve(),
  model: {
    getSelected: getPreferredModel,
    subscribe: () => noop,
    choose: noop,
    forSend: async () => getPreferredModel(),
    startAutoRefresh: () => noop,
  },
  canShareLocation: () => false,
  handleUiEvent: noop,
  openBugReport: noop,
  isNarrow: () => true,
  reloadFiles: noop,
  createStepRewriter: () => (entry) => entry,
  voice: NO_VOICE,
  drafts: {
    retain: noop,
    release: noop,
    cancel: noop,
    waitForUploads: async (files) => ({ stored: [], notUploaded: files, failedUploads: [] }),
  },
  uploads: { shouldUploadFirst: async () => false, store: async () => [] },
  followups: {
    enabled: () => false,
    start: () => false,
    onMessageAccepted: noop,
    stop: noop,
    getRunStatus: async () => null,
    hydrate: noop,
    getState: () => NO_FOLLOWUPS,
    subscribe: () => noop,
    send: async () => false,
    change: async () => false,
    dismissError: noop,
    resendUnconfirmedFollowup: async () => true,
    discardUnconfirmedFollowup: noop,
    takeDeliveredText: () => '',
    startAutoRefresh: () => noop,
  },
  background: { track: noop, restore: noop },
}
