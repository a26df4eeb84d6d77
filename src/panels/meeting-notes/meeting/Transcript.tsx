/*
 * Shows the lines of a transcript, where pressing a speaker's name turns it into a text field.
 * Which lines are open is state of the list, whereas the typed text, its error and its unsaved
 * state belong to the editor in the line. A saved name passes through the callback of the list,
 * which sends the request and then replaces the label in the loaded record, so the other lines of
 * that speaker change too.
 */
import { memo, useState } from 'react'
import { useAction, useUnsaved, useStableCallback, type Loaded } from '../../../kit/data/index.ts'
import { Button, confirmAction, EditField, useIsPhone } from '../../../kit/ui/index.ts'
import { formatTimer } from '../../../lib/time.ts'
import { renameSpeaker, type MeetingId, type Segment, type WholeMeeting } from '../meetings.ts'
import { Part } from './Results.tsx'

interface TranscriptProps {
  meetingId: MeetingId
  segments: readonly Segment[]
  record: Loaded<WholeMeeting>
}

/** Who said what. A speaker who gets a name has it in every line. */
export function Transcript({ meetingId, segments, record }: TranscriptProps) {
  /** The lines in which a name is typed: another press doesn't close one that isn't saved yet. */
  const [renamed, setRenamed] = useState<readonly Segment['id'][]>([])
  const edit = useStableCallback((id: Segment['id'], isOpen: boolean) =>
    setRenamed((known) => {
      // Filtering first keeps an id from being listed twice. If 7 is open and is opened again, the
      // result still contains 7 once.
      const others = known.filter((other) => other !== id)
      return isOpen ? [...others, id] : others
    }),
  )
  const rename = useStableCallback(async (known: string, name: string) => {
    // Asks only if a different name is already used by some line. Since lines are matched by label
    // alone, two speakers with one label could no longer be renamed separately.
    const isTaken = known !== name && segments.some((segment) => segment.speaker_label === name)
    if (isTaken && !confirmAction(`“${name}” is already a speaker here. Merge the two?`))
      throw new Error('Choose another name.')
    await renameSpeaker(meetingId, known, name)
    // Runs after the request has succeeded, and works on the current record instead of the
    // `segments` of an earlier render. Lines with another label are returned as the same objects.
    record.change((whole) => ({
      ...whole,
      segments: whole.segments.map((segment) =>
        segment.speaker_label === known ? { ...segment, speaker_label: name } : segment,
      ),
    }))
  })
  return (
    <Part title="Transcript">
      <ol className="qv-meeting-transcript">
        {segments.map((segment) => (
          <Line
            key={segment.id}
            segment={segment}
            isRenamed={renamed.includes(segment.id)}
            onEdit={edit}
            onRename={rename}
          />
        ))}
      </ol>
    </Part>
  )
}

interface LineProps {
  segment: Segment
  isRenamed: boolean
  onEdit: (id: Segment['id'], isOpen: boolean) => void
  onRename: (known: string, name: string) => Promise<void>
}

/**
 * Skips rendering while its props stay the same, which relies on the stable callbacks and on
 * unchanged segments keeping their identity.
 */
const Line = memo(({ segment, isRenamed, onEdit, onRename }: LineProps) => {
  const { id, speaker_label: speaker, timestamp_start: start, text } = segment
  return (
    <li className="qv-work-transcript-line">
      {typeof start === 'number' && <time>{formatTimer(start)}</time>}
      {isRenamed ? (
        <SpeakerEditor speaker={speaker} onRename={onRename} onClose={() => onEdit(id, false)} />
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
Line.displayName = 'Line'

interface SpeakerEditorProps {
  speaker: string
  onRename: LineProps['onRename']
  onClose: () => void
}

function SpeakerEditor({ speaker, onRename, onClose }: SpeakerEditorProps) {
  const [name, setName] = useState(speaker)
  /** Somebody else may have changed it since. */
  const [opened] = useState(speaker)
  // The text counts as typed only if it differs from both the present name and the one at opening.
  // If “Speaker 1” became “Joan” in the meantime, an untouched field doesn't revert that.
  const isTyped = name !== speaker && name !== opened
  const phone = useIsPhone()
  const action = useAction()
  // Receives `false` instead of a text while there is nothing to save.
  const unsaved = useUnsaved(isTyped && name, undefined, { savesInBackground: true })
  // Also used for cancelling, so the typed text is dropped before the line goes back to showing
  // the name.
  const close = () => {
    unsaved.discard()
    onClose()
  }
  const save = async () => {
    const typed = name.trim()
    // Compares the trimmed text, unlike `isTyped`. Adding just a space therefore closes the editor
    // without sending anything.
    if (!typed || typed === speaker || typed === opened) return close()
    // `speaker` is the name at the time of saving, not the one at opening, because the request and
    // the update find the lines by their present label. A failed run leaves the editor open.
    if (await action.run('rename', () => unsaved.save(() => onRename(speaker, typed)))) close()
  }
  return (
    <span className="qv-work-speaker-editor">
      <EditField
        label="Speaker name"
        field="editSpeakerValue"
        value={name}
        busy={action.busy}
        error={action.error}
        onChange={(typed) => {
          setName(typed)
          action.clearError()
        }}
        onSave={() => void save()}
        // On a phone the buttons decide about what was typed. What was refused isn't sent again.
        onLeave={() => void ((phone && isTyped) || action.error || save())}
        onCancel={close}
      />
      {phone && (
        <span className="qv-work-actions">
          <Button
            size="small"
            tone="primary"
            busy={action.busy}
            disabled={name.trim() === ''}
            onClick={() => void save()}
          >
            {action.busy ? 'Saving…' : 'Save speaker'}
          </Button>
          <Button size="small" disabled={action.busy} onClick={close}>
            Cancel
          </Button>
        </span>
      )}
    </span>
  )
}
