export { AddReminder } from './AddReminder.tsx'
