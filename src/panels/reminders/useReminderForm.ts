import { useState } from 'react'
import { createStore } from 'zustand/vanilla'
import { useStore, useUnsavedWorkTracker } from '../../kit/data/index.ts'
import type { Reminder } from './reminders.ts'

export type ReminderForm = ReturnType<typeof useReminderForm>

interface ReminderFormOptions {
  /** Returns the text that the form starts with. */
  getSavedText: (reminder: Reminder) => string
  /** Formats the text for the question whether to discard it. */
  formatUnsavedText?: (text: string) => string
  /** Name of the action that saves the form. */
  actionName: string
  sendChange: (id: Reminder['id'], text: string) => Promise<unknown>
  onSaved: () => void
}

/**
 * Runs `sendChange` as an action and reloads the reminders. Then calls `onSaved`, unless `sendChange`
 * has failed.
 */
type SaveReminder = (
  actionName: string,
  reminder: Reminder,
  sendChange: () => Promise<unknown>,
  onSaved: () => void,
) => Promise<unknown>

/** A form with a single field in the row of a reminder. Only one reminder has it at a time. */
export function useReminderForm(
  reminders: readonly Reminder[],
  saveReminder: SaveReminder,
  { getSavedText, formatUnsavedText, actionName, sendChange, onSaved }: ReminderFormOptions,
) {
  // The text is in a store, so that typing only re-renders the field and not the list.
  const [textStore] = useState(() => createStore(() => ({ text: '' })))
  const getText = () => textStore.getState().text
  const setText = (text: string) => textStore.setState({ text })
  const [openId, setOpenId] = useState<Reminder['id'] | null>(null)
  // Look up the reminder on each render, because it may have been delivered or deleted in the
  // meantime.
  const reminder = reminders.find(({ id }) => id === openId) ?? null

  const unsaved = useUnsavedWorkTracker(
    () => {
      const text = getText()
      if (!reminder || text === getSavedText(reminder)) return false
      return formatUnsavedText ? formatUnsavedText(text) : text
    },
    undefined,
    { savesInBackground: true, rowId: openId },
  )

  return {
    /** The reminder whose form is open. */
    reminder,
    textStore,
    getText,
    setText,
    toggle(toggledReminder: Reminder) {
      unsaved.confirmDiscard(() => {
        setText(getSavedText(toggledReminder))
        setOpenId((id) => (id === toggledReminder.id ? null : toggledReminder.id))
      })
    },
    close: () => setOpenId(null),
    save() {
      const text = getText()
      if (!reminder || !text.trim()) return
      void saveReminder(
        actionName,
        reminder,
        () => unsaved.save(() => sendChange(reminder.id, text)),
        () => {
          // If the user has opened the form for another reminder since, that one stays open.
          setOpenId((id) => (id === reminder.id ? null : id))
          onSaved()
        },
      )
    },
  }
}

export const useReminderFormText = ({ textStore }: ReminderForm): string => useStore(textStore).text
