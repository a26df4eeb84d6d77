import { leaveForSignIn } from '../../kit/context/index.ts'
import { session } from '../../lib/session.ts'
import { localStore, STORAGE_KEYS } from '../../lib/storage.ts'
import type { ChatPorts, FollowupFacts, VoicePort } from './ports.ts'

const nothing = () => {}

/** Used when voice output isn't available. */
export const NO_VOICE: VoicePort = {
  isOn: () => false,
  begin: nothing,
  progress: nothing,
  signal: nothing,
  feed: nothing,
  disconnected: nothing,
  fail: nothing,
  stop: nothing,
  abortTranscription: nothing,
}

/** Used when requests don't support additions. */
export const NO_FOLLOWUPS: FollowupFacts = {
  enabled: false,
  isActive: false,
  isPosting: false,
  runs: [],
  error: '',
  unanswered: '',
  delivered: '',
}

const preferredModel = () =>
  localStore.read(STORAGE_KEYS.model) ?? session().user?.preferred_model ?? ''

/** Defaults for features that aren't available. */
export const DEFAULT_PORTS: ChatPorts = {
  goToSignIn: leaveForSignIn,
  panelContext: () => ({ context: '{}' }),
  flushObservations: () => Promise.resolve(),
  whenDrawn: () => Promise.resolve(),
  model: {
    selected: preferredModel,
    subscribe: () => nothing,
    choose: nothing,
    forSend: async () => preferredModel(),
    keepCurrent: () => nothing,
  },
  sharesLocation: () => false,
  handleUiEvent: nothing,
  openBugReport: nothing,
  isNarrow: () => true,
  reloadFiles: nothing,
  rewordSteps: () => (entry) => entry,
  voice: NO_VOICE,
  drafts: {
    retain: nothing,
    release: nothing,
    cancel: nothing,
    resolve: async (files) => ({ stored: [], raw: files, unavailable: [] }),
  },
  uploads: { storesFirst: async () => false, store: async () => [] },
  followups: {
    enabled: () => false,
    start: () => false,
    messageTaken: nothing,
    stop: nothing,
    statusOf: async () => null,
    hydrate: nothing,
    getState: () => NO_FOLLOWUPS,
    subscribe: () => nothing,
    send: async () => false,
    change: async () => false,
    dismissError: nothing,
    resendUnanswered: async () => true,
    forgetUnanswered: nothing,
    takeDelivered: () => '',
    keepCurrent: () => nothing,
  },
  background: { track: nothing, restore: nothing },
}
