import { createStore } from 'zustand/vanilla'
import type { SendInput } from '../../engine/contract.ts'
import type { ComposerPorts, ComposerState } from './contract.ts'

export type ComposerCore = ReturnType<typeof createComposerCore>
type TimedFlag = 'hint' | 'promptAdded' | 'promptAttention' | 'wasDraftJustRestored'

/**
 * State of the message that is being written, shared by the composer's operations. What components
 * render is in the store. Everything else is a field of the returned object.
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
    undo: null,
    stashedText: '',
    stashedFiles: null,
    wasDraftJustRestored: false,
    notice: '',
    isConfirmingRestore: false,
    hint: false,
    promptAdded: false,
    promptAttention: false,
  }))
  const timers = new Map<TimedFlag, ReturnType<typeof setTimeout>>()
  const resetTimedFlags = (...names: TimedFlag[]) => {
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
    /**
     * Incremented when the user switches conversations, but not when a new conversation gets its
     * ID.
     */
    visit: 0,
    /**
     * Aborts the pending request for a suggestion of the prompt builder. Null if no request is
     * pending.
     */
    pendingImprovement: null as AbortController | null,
    /**
     * The text at the last click on "Send", or when a rejected message returned to the field. Text
     * that the user types right after it is a new thought, so it starts on a new line. Reset after
     * 3 seconds, or with the next change.
     */
    lastSubmittedText: '',
    /** Timer that resets `lastSubmittedText`. */
    submittedTextTimer: undefined as ReturnType<typeof setTimeout> | undefined,
    /**
     * The text before the word that a phone's keyboard is still composing. Null if no word is being
     * composed.
     */
    textBeforeComposition: null as string | null,
    /** Whether it was already checked if this browser has shown the tip about the prompt builder. */
    hasConsideredHint: false,
    /** The last input that was inserted by the app, with its files and mode. */
    insertedInput: null as SendInput | null,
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
    resetFlags: resetTimedFlags,
    setFlagFor(name: TimedFlag, ms: number) {
      clearTimeout(timers.get(name))
      timers.set(
        name,
        setTimeout(() => resetTimedFlags(name), ms),
      )
      store.setState({ [name]: true })
    },
  }
}

/** Whether a message is being answered or the conversation is loading. */
export function isChatBusy({ chat }: ComposerCore): boolean {
  const { isSending, historyLoading } = chat.getState()
  return isSending || historyLoading
}

/** Moves the focus to the text field, and keeps its selection. */
export const focusTextField = (core: ComposerCore): void => core.setState({ caret: {} })

export const isNotBlank = (text: string): boolean => /\S/.test(text)
