/*
 * Lists the transcript lines of a meeting and lets the user rename a speaker in place. The list
 * holds the ids of the lines being edited and performs the rename, while a line only passes clicks
 * and new names up through callbacks. A new name goes from the inline editor through its action
 * runner and unsaved-work tracker to the request, and only then into the loaded meeting data, from
 * which it returns to the lines as props.
 */
import { memo, useState } from 'react'
import {
  useActionRunner,
  useUnsavedWorkTracker,
  useStableCallback,
  type Loaded,
} from '../../../kit/data/index.ts'
import { Button, confirmAction, InlineEditField, useIsPhone } from '../../../kit/ui/index.ts'
import { formatTimerDuration } from '../../../lib/time.ts'
import type { MeetingId, Segment, MeetingDetails } from '../meetings.ts'
import { renameSpeaker } from '../requests.ts'
import { NotesSection } from './MeetingResults.tsx'

interface TranscriptProps {
  meetingId: MeetingId
  segments: readonly Segment[]
  meetingLoad: Loaded<MeetingDetails>
}

/**
 * Shows the transcript of a meeting, with the speaker of each line. Renaming a speaker changes the
 * name in all of their lines.
 */
export function MeetingTranscript({ meetingId, segments, meetingLoad }: TranscriptProps) {
  /**
   * Ids of the lines in which the user is renaming a speaker. Several lines can be edited at the
   * same time.
   */
  const [editedLineIds, setEditedLineIds] = useState<readonly Segment['id'][]>([])
  const setLineEditing = useStableCallback((id: Segment['id'], isOpen: boolean) =>
    setEditedLineIds((current) => {
      // The id is taken out before it is added again, so a line is listed at most once. With [3,
      // 5], closing 3 gives [5], and opening 3 again gives [5, 3].
      const otherIds = current.filter((other) => other !== id)
      return isOpen ? [...otherIds, id] : otherIds
    }),
  )
  // Rejects if the user declines the merge or the request fails. The editor's action runner
  // receives that failure, so the editor stays open with the error.
  const renameSpeakerInAllLines = useStableCallback(async (oldName: string, name: string) => {
    // Merging can't be undone by another rename, because afterwards the lines of both speakers
    // carry the same label. Saving a name over itself isn't a conflict.
    const isTaken = oldName !== name && segments.some((segment) => segment.speaker_label === name)
    if (isTaken && !confirmAction(`“${name}” is already a speaker here. Merge the two?`))
      throw new Error('Choose another name.')
    // The request comes first, so a failure leaves the displayed names as they were.
    await renameSpeaker(meetingId, oldName, name)
    // Lines of other speakers keep their objects here, which lets the memoized lines skip
    // rendering.
    meetingLoad.setData((whole) => ({
      ...whole,
      segments: whole.segments.map((segment) =>
        segment.speaker_label === oldName ? { ...segment, speaker_label: name } : segment,
      ),
    }))
  })
  return (
    <NotesSection title="Transcript">
      <ol className="qv-meeting-transcript">
        {segments.map((segment) => (
          <TranscriptLine
            key={segment.id}
            segment={segment}
            isEditing={editedLineIds.includes(segment.id)}
            onEdit={setLineEditing}
            onRename={renameSpeakerInAllLines}
          />
        ))}
      </ol>
    </NotesSection>
  )
}

interface TranscriptLineProps {
  segment: Segment
  isEditing: boolean
  onEdit: (id: Segment['id'], isOpen: boolean) => void
  onRename: (oldName: string, name: string) => Promise<void>
}

/**
 * `memo` helps only as long as the callbacks keep their identity, which is why the parent wraps
 * them in `useStableCallback`. Opening one editor then renders just the line whose `isEditing`
 * changed.
 */
const TranscriptLine = memo(({ segment, isEditing, onEdit, onRename }: TranscriptLineProps) => {
  const { id, speaker_label: speaker, timestamp_start: start, text } = segment
  return (
    <li className="qv-work-transcript-line">
      {typeof start === 'number' && <time>{formatTimerDuration(start)}</time>}
      {isEditing ? (
        <SpeakerNameEditor
          speaker={speaker}
          onRename={onRename}
          onClose={() => onEdit(id, false)}
        />
      ) : (
        <button
          type="button"
          className="qv-work-speaker"
          aria-label={`Rename speaker ${speaker}`}
          title="Click to rename speaker"
          onClick={() => onEdit(id, true)}
        >
          {speaker}:
        </button>
      )}
      <span className="qv-work-segment-text">{text}</span>
    </li>
  )
})
// An arrow function passed to `memo` has no name of its own for React's developer tools.
TranscriptLine.displayName = 'TranscriptLine'

interface SpeakerEditorProps {
  speaker: string
  onRename: TranscriptLineProps['onRename']
  onClose: () => void
}

function SpeakerNameEditor({ speaker, onRename, onClose }: SpeakerEditorProps) {
  const [name, setName] = useState(speaker)
  // Without a setter, this keeps the name from the moment the editor was opened, even when
  // `speaker` changes later.
  const [initialName] = useState(speaker)
  // Someone else may have changed the speaker's name since the user started to edit it. A field that
  // still contains the initial name wasn't edited.
  const isDifferentName = (text: string) => text !== speaker && text !== initialName
  // Suppose the editor was opened with “Speaker 1” and the speaker has since become “Joan”. Then
  // neither of these two names counts as a change, but “Ann” does.
  const hasChanged = isDifferentName(name)
  const isPhone = useIsPhone()
  const action = useActionRunner()
  const unsaved = useUnsavedWorkTracker(hasChanged && name, { canLeaveWhileSaving: true })
  const closeEditor = () => {
    unsaved.discard()
    onClose()
  }
  const saveSpeakerName = async () => {
    const newName = name.trim()
    // The check uses the trimmed name, so an empty field, or “Joan ” for the speaker “Joan”,
    // closes the editor without a request.
    if (!newName || !isDifferentName(newName)) return closeEditor()
    // The editor closes only after a successful run. A rejected name stays in the field for
    // correction.
    if (await action.run('rename', () => unsaved.trackSave(() => onRename(speaker, newName))))
      closeEditor()
  }
  const saveWhenFieldLosesFocus = () => {
    // On phones, the user saves a changed name with a button.
    if (isPhone && hasChanged) return
    // Don't send a rejected name again.
    if (action.error) return
    void saveSpeakerName()
  }
  return (
    <span className="qv-work-speaker-editor">
      <InlineEditField
        label="Speaker name"
        assistantFieldName="editSpeakerValue"
        value={name}
        busy={action.busy}
        error={action.error}
        onChange={(input) => {
          // Typing also clears the error, so leaving the field can save again.
          setName(input)
          action.clearError()
        }}
        onSave={() => void saveSpeakerName()}
        onLeave={saveWhenFieldLosesFocus}
        onCancel={closeEditor}
      />
      {isPhone && (
        <span className="qv-work-actions">
          <Button
            size="small"
            tone="primary"
            busy={action.busy}
            disabled={name.trim() === ''}
            onClick={() => void saveSpeakerName()}
          >
            {action.busy ? 'Saving…' : 'Save speaker'}
          </Button>
          <Button size="small" disabled={action.busy} onClick={closeEditor}>
            Cancel
          </Button>
        </span>
      )}
    </span>
  )
}
