import { useState } from 'react'
import { createStore } from 'zustand/vanilla'
import { useStore, useUnsavedWorkTracker } from '../../kit/data/index.ts'
import type { Reminder } from './reminders.ts'

export type ReminderForm = ReturnType<typeof useReminderForm>

/** A change to a reminder, made with a form or a button. */
export interface SaveRequest {
  actionName: 'message' | 'date' | 'pause' | 'skip'
  reminder: Reminder
  send: () => Promise<unknown>
  /** Called when the change is saved and the reminders have been reloaded. */
  onSaved?: () => void
}

interface ReminderFormOptions {
  actionName: SaveRequest['actionName']
  /** Returns the text that the form starts with. */
  getSavedText: (reminder: Reminder) => string
  /** Formats the text for the question whether to discard it. */
  formatUnsavedText?: (text: string) => string
  saveText: (id: Reminder['id'], text: string) => Promise<unknown>
  /** Tells screen readers that the text was saved. */
  announceSaved: () => void
}

/**
 * A form in the row of a reminder that edits a single property, such as its message. It is open for
 * one reminder at a time. `saveAndReload` saves a change and then reloads the reminders.
 */
export function useReminderForm(
  reminders: readonly Reminder[],
  saveAndReload: (request: SaveRequest) => Promise<unknown>,
  options: ReminderFormOptions,
) {
  const { actionName, getSavedText, formatUnsavedText, saveText, announceSaved } = options
  // The text is in a store, so that typing only re-renders the field and not the list.
  const [textStore] = useState(() => createStore(() => ({ text: '' })))
  const getText = () => textStore.getState().text
  const setText = (text: string) => textStore.setState({ text })
  const [openId, setOpenId] = useState<Reminder['id'] | null>(null)
  // Look up the reminder on each render, because it may have been delivered or deleted in the
  // meantime.
  const reminder = reminders.find(({ id }) => id === openId) ?? null

  /**
   * Returns the text for the question whether to discard it, or null if the text hasn't changed.
   */
  const getUnsavedText = () => {
    const text = getText()
    if (!reminder || text === getSavedText(reminder)) return null
    return formatUnsavedText ? formatUnsavedText(text) : text
  }
  const unsaved = useUnsavedWorkTracker(getUnsavedText, {
    canLeaveWhileSaving: true,
    rowId: openId,
  })
  /** If the user has opened the form for another reminder since, that one stays open. */
  const closeIfStillOpen = (savedId: Reminder['id']) =>
    setOpenId((id) => (id === savedId ? null : id))

  return {
    /** The reminder whose form is open. */
    reminder,
    textStore,
    getText,
    setText,
    /** Opens the form for a reminder, or closes it if it is already open. */
    toggle(toggledReminder: Reminder) {
      unsaved.confirmDiscard(() => {
        // If this closes the form, the text no longer matters.
        setText(getSavedText(toggledReminder))
        setOpenId((id) => (id === toggledReminder.id ? null : toggledReminder.id))
      })
    },
    close: () => setOpenId(null),
    save() {
      const text = getText()
      if (!reminder || !text.trim()) return
      void saveAndReload({
        actionName,
        reminder,
        send: () => unsaved.trackSave(() => saveText(reminder.id, text)),
        onSaved() {
          closeIfStillOpen(reminder.id)
          announceSaved()
        },
      })
    },
  }
}

export const useReminderFormText = ({ textStore }: ReminderForm): string => useStore(textStore).text
