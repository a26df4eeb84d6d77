import { definePanel } from '../../kit/panels/index.ts'

export const meetingNotes = definePanel({
  id: 'meeting_notes',
  load: () => import('./MeetingNotesPanel.tsx'),
  names: { assistant: 'meeting_notes', dashboard: 'meetingNotes', address: 'openMeetingNotes' },
  leaveQuestion: 'Leave Meeting Notes? Unsaved edits are dropped, and a recording ends.',
})
