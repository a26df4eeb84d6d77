/*
 * Defines the meeting notes panel, whose component is imported only when `load` is called.
 */
import { definePanel } from '../../kit/panels/index.ts'

export const meetingNotes = definePanel({
  id: 'meeting_notes',
  load: () => import('./MeetingNotesPanel.tsx'),
  names: { assistant: 'meeting_notes', dashboard: 'meetingNotes', address: 'openMeetingNotes' },
  leaveQuestion: 'Leave Meeting Notes? You’ll lose unsaved edits, and any recording will stop.',
})
