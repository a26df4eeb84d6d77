import { createStore } from 'zustand/vanilla'
import type { SendInput } from '../../engine/contract.ts'
import type { ComposerPorts, ComposerState } from './contract.ts'

export type ComposerCore = ReturnType<typeof createComposerCore>
type TimedFlag = 'hint' | 'promptAdded' | 'promptAttention' | 'hasUnstashed'

/** The message that is being written, as the composer's operations see it. */
export function createComposerCore(ports: ComposerPorts) {
  const store = createStore<ComposerState>(() => ({
    text: '',
    prepared: '',
    isTyped: false,
    waiting: [],
    files: [],
    mode: null,
    policy: null,
    isExpanded: false,
    caret: null,
    isImproving: false,
    undo: null,
    stashedText: '',
    stashedFiles: null,
    hasUnstashed: false,
    notice: '',
    confirmsRestore: false,
    hint: false,
    promptAdded: false,
    promptAttention: false,
  }))
  const timers = new Map<TimedFlag, ReturnType<typeof setTimeout>>()
  const hide = (...names: TimedFlag[]) => {
    for (const name of names) {
      clearTimeout(timers.get(name))
      if (store.getState()[name]) store.setState({ [name]: false })
    }
  }

  return {
    ...ports,
    getState: store.getState,
    setState: store.setState,
    subscribe: store.subscribe,
    /** Grows when the user goes to another conversation; a new one that gets its id stays the same. */
    visit: 0,
    /** The request for a suggestion whose answer still counts. */
    improving: null as AbortController | null,
    /**
     * The field's text at the last press of "Send", or when a refused message came back into it. What is typed right
     * behind it begins a line of its own. Forgotten after 3 s, or once something is typed.
     */
    pressed: '',
    /** The timer that forgets `pressed`. */
    seeing: undefined as ReturnType<typeof setTimeout> | undefined,
    /** What stood there before the word that a phone's keyboard is still composing. */
    composedBehind: null as string | null,
    hasConsideredHint: false,
    /** The latest text from elsewhere, with its files and mode. */
    inserted: null as SendInput | null,
    /** The files of conversations that the user has left. */
    left: new Map<string, readonly File[]>(),
    /** Files from the phone that the review of one document had no room for. */
    waitingFiles: [] as File[],
    hide,
    showFor(name: TimedFlag, ms: number) {
      clearTimeout(timers.get(name))
      timers.set(
        name,
        setTimeout(() => hide(name), ms),
      )
      store.setState({ [name]: true })
    },
  }
}

/** Nothing can be written or sent; or an answer is on its way. */
export function isBusy({ chat }: ComposerCore): boolean {
  const { isSending, historyLoading } = chat.getState()
  return isSending || historyLoading
}

export const hasWords = (text: string): boolean => /\S/.test(text)
