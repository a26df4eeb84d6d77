import type { FollowupState, VoicePort } from './ports.ts'

const noop = () => {}

/** Voice output that does nothing. Used until the voice engine has loaded. */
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
