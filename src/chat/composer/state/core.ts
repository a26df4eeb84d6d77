import { createStore } from 'zustand/vanilla'
import type { SendInput } from '../../engine/contract.ts'
import type { ComposerPorts, ComposerState } from './contract.ts'

export type ComposerCore = ReturnType<typeof createComposerCore>
type TimedFlag = 'hint' | 'promptAdded' | 'promptAttention' | 'wasDraftJustRestored'

/**
 * State of the message that is being written, shared by the composer's operations. What components
 * render is in the store, and `ComposerState` explains it. Everything else is a field of the
 * returned object.
 */
export function createComposerCore(dependencies: ComposerPorts) {
  const store = createStore<ComposerState>(() => ({
    text: '',
    preparedText: '',
    isTyped: false,
    queuedFollowups: [],
    files: [],
    mode: null,
    policy: null,
    isExpanded: false,
    caret: null,
    isImproving: false,
    notice: '',
    isConfirmingRestore: false,
    replacement: null,
    stashedText: '',
    stashedFilesAndMode: null,
    wasDraftJustRestored: false,
    hint: false,
    promptAdded: false,
    promptAttention: false,
  }))
  const timers = new Map<TimedFlag, ReturnType<typeof setTimeout>>()
  const resetFlags = (...names: TimedFlag[]) => {
    for (const name of names) {
      clearTimeout(timers.get(name))
      if (store.getState()[name]) store.setState({ [name]: false })
    }
  }

  return {
    ...dependencies,
    getState: store.getState,
    setState: store.setState,
    subscribe: store.subscribe,
    resetFlags,
    setFlagFor(name: TimedFlag, ms: number) {
      clearTimeout(timers.get(name))
      timers.set(
        name,
        setTimeout(() => resetFlags(name), ms),
      )
      store.setState({ [name]: true })
    },

    /**
     * How often the user has switched conversations. Async operations compare it to find out whether
     * the user has left. It doesn't change when a new conversation gets its ID.
     */
    switchCount: 0,
    /** The last message that the app has inserted into the composer. */
    insertedInput: null as SendInput | null,

    /**
     * While a phone's keyboard is composing a word: the text without this word. Otherwise null. The
     * app must not change the text in the meantime.
     */
    textBeforeComposition: null as string | null,
    /**
     * The text that was submitted last. What the user types right after it starts on a new
     * line. Only `submittedText.ts` uses this.
     */
    lastSubmittedText: '',
    /** Timer that resets `lastSubmittedText`. */
    submittedTextTimer: undefined as ReturnType<typeof setTimeout> | undefined,

    /** Aborts the pending request for a suggestion of the prompt builder. Null if there is none. */
    pendingImprovement: null as AbortController | null,
    /** Whether it was already checked if this browser has shown the tip about the prompt builder. */
    hasConsideredHint: false,

    /**
     * Files that were attached in other conversations but not sent. They are attached again when
     * the user returns to the conversation.
     */
    filesByConversation: new Map<string, readonly File[]>(),
    /**
     * Files shared by the phone that couldn't be attached yet, because a document review accepts
     * only one file.
     */
    queuedNativeFiles: [] as File[],
  }
}

/** Whether a message is being answered or the conversation is loading. */
export function isChatBusy({ chat }: ComposerCore): boolean {
  const { isSending, historyLoading } = chat.getState()
  return isSending || historyLoading
}

/** Moves the focus to the text field. Without a position, `caret` keeps the current selection. */
export const focusTextField = (core: ComposerCore): void => core.setState({ caret: {} })

export const isNotBlank = (text: string): boolean => /\S/.test(text)
