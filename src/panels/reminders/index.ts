export { AddReminderForm } from './AddReminderForm.tsx'
