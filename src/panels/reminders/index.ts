export { AddReminder, type ReminderDraft } from './AddReminder.tsx'
