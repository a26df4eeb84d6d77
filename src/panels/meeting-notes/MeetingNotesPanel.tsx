import { Mic } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { UnsavedInputContext, usePanelAdapter, useView } from '../../kit/context/index.ts'
import {
  useAction,
  useGrowingList,
  useLoad,
  useRecord,
  useUnsaved,
  useStore,
} from '../../kit/data/index.ts'
import type { PanelProps } from '../../kit/panels/index.ts'
import {
  EmptyState,
  ImportGuides,
  PanelFrame,
  RecordStates,
  Refusal,
  Section,
  ToolHint,
  useIsPhone,
} from '../../kit/ui/index.ts'
import { MEETING_GUIDES, OPEN_LABELS } from './guides.ts'
import { HINT } from './intro.ts'
import { MeetingView } from './meeting/MeetingView.tsx'
import { NewMeeting } from './meeting/NewMeeting.tsx'
import { MeetingList } from './MeetingList.tsx'
import { checkAccess, isProcessing, loadMeeting, loadMeetings, type MeetingId } from './meetings.ts'
import { AddAudio } from './recorder/AddAudio.tsx'
import type { PendingRecording } from './recorder/createRecorder.ts'
import { recorder } from './recorder/recorder.ts'
import './meeting-notes.css'

const BUSY =
  'Stop recording and finish uploading first. If the upload failed, retry or save the recording to your device before leaving.'

type View = { at: 'list' | 'new' } | { at: 'meeting'; id: MeetingId }

/** Opens the meeting of a recording that hasn't been uploaded yet, or else the list. */
function firstView(): View {
  const { meetingId: id } = recorder.getState()
  return recorder.hasRecording() && id !== null ? { at: 'meeting', id } : { at: 'list' }
}

/** Recorded meetings with their transcripts and results. */
export default function MeetingNotesPanel(props: PanelProps) {
  const { isOpen } = props
  const { view, typed, ...navigation } = useView<View>(firstView)
  const [search, setSearch] = useState('')
  const [refusal, setRefusal] = useState<string | null>(null)
  const phone = useIsPhone()
  const action = useAction()
  const uploading = useStore(recorder, (state) => state.uploading)
  const hasRecording = useStore(recorder, recorder.hasRecording)

  const access = useLoad(['meeting access'], checkAccess, { reloadOn: [] })
  const isAllowed = access.data?.allowed === true
  const list = useLoad(['meetings', search], (signal) => loadMeetings(search, signal), {
    when: isAllowed && view.at === 'list',
    keepOld: true,
    reloadOn: ['meeting_notes'],
  })
  // Kept while a meeting is open, so that the user returns to the same place in the list.
  const part = useGrowingList(list.data ?? [], search)
  const id = view.at === 'meeting' ? view.id : null
  const record = useRecord(['meeting', id], (signal) => loadMeeting(id ?? 0, signal), {
    when: isAllowed && id !== null,
    reloadOn: ['meeting_notes'],
  })
  const read = record.data?.meeting
  const isWorking = action.busy || uploading || isProcessing(read)
  const noteRead = useEffectEvent(() => {
    if (read) list.change((all) => all.map((meeting) => (meeting.id === read.id ? read : meeting)))
  })
  // Apply changes of the opened meeting to the list.
  useEffect(() => noteRead(), [read])

  useEffect(() => recorder.setLimit(access.data?.limit ?? 0), [access.data])
  const noteStored = useEffectEvent(({ meetingId, audio, name }: PendingRecording) => {
    if (meetingId !== id) return
    const stored = {
      status: 'uploading',
      audio_path: name,
      audio_original_name: name,
      audio_size_bytes: audio.size,
    }
    // Show the recording even if reloading the meeting fails.
    record.change((whole) => ({ ...whole, meeting: { ...whole.meeting, ...stored } }))
    void record.reload()
  })
  useEffect(() => {
    if (!isOpen) return undefined
    const stopWatching = recorder.onStored((recording) => noteStored(recording))
    return () => {
      stopWatching()
      recorder.leave()
    }
  }, [isOpen])

  usePanelAdapter({
    view: view.at === 'meeting' ? 'detail' : view.at,
    selected: { meeting_id: id },
    filters: { search },
    loading: list.loading || record.loading,
    dirty: view.at === 'new' || action.busy || uploading,
  })
  useUnsaved(recorder.hasRecording)

  useEffect(() => {
    // If the user is about to leave after a pending save, cancel that: it would interrupt the new
    // recording.
    if (hasRecording) typed.pendingLeave.cancel()
  }, [hasRecording, typed])

  /** Returns whether the user can leave. During a recording, it shows a message instead. */
  const isFree = () => {
    setRefusal(recorder.hasRecording() ? BUSY : null)
    return !recorder.hasRecording()
  }
  const show = (next: View) => {
    if (isFree()) navigation.show(next, action.clearError)
  }
  const opened = read ?? list.data?.find((meeting) => meeting.id === id)

  return (
    <PanelFrame
      {...props}
      icon={<Mic />}
      label="Meeting Notes"
      title={
        { list: 'Meeting Notes', new: 'New Meeting', meeting: opened?.title || 'Meeting' }[view.at]
      }
      family="work"
      subject={`${view.at} ${id ?? ''}`}
      onClose={() => isFree() && props.onClose()}
      {...(view.at === 'list'
        ? isAllowed && {
            add: { label: 'New Meeting', onClick: () => show({ at: 'new' }) },
            onRefresh: () => void list.reload(),
            refreshing: list.refreshing,
            refreshLabel: 'Refresh meetings',
          }
        : { backLabel: 'Back to Meeting Notes', onBack: () => show({ at: 'list' }) })}
    >
      <Refusal dismissLabel="Dismiss error" onDismiss={() => setRefusal(null)}>
        {hasRecording && refusal}
      </Refusal>
      {!phone && view.at === 'list' && <ToolHint content={HINT} />}
      <UnsavedInputContext value={typed}>
        <RecordStates load={access}>
          {({ allowed, message, retentionDays, limit }) => {
            if (!allowed)
              return (
                <EmptyState
                  icon={<Mic />}
                  title="Meeting Notes is not available here"
                  text={message}
                />
              )
            return (
              <>
                {view.at === 'list' && (
                  <MeetingList
                    list={list}
                    part={part}
                    search={search}
                    onSearch={setSearch}
                    onOpen={(opened) => show({ at: 'meeting', id: opened })}
                    onNew={() => show({ at: 'new' })}
                  />
                )}
                {view.at === 'new' && (
                  <NewMeeting
                    disabled={isWorking}
                    onCreated={(created) => navigation.leave({ at: 'meeting', id: created })}
                  />
                )}
                {view.at === 'meeting' && (
                  <RecordStates load={record}>
                    {(whole) => (
                      <MeetingView
                        key={whole.meeting.id}
                        whole={whole}
                        record={record}
                        action={action}
                        isWorking={isWorking}
                        limit={limit}
                        retentionDays={retentionDays}
                        confirmLeave={isFree}
                        onDeleted={() => {
                          const { id: gone } = whole.meeting
                          list.change((all) => all.filter((meeting) => meeting.id !== gone))
                          navigation.leave({ at: 'list' })
                        }}
                      />
                    )}
                  </RecordStates>
                )}
                {view.at !== 'new' && (
                  <Section title="Import from Zoom, Teams or Meet" bare family="work">
                    <ImportGuides
                      label="Import a meeting recording"
                      guides={MEETING_GUIDES}
                      openLabels={OPEN_LABELS}
                    >
                      {!phone && (
                        <>
                          <strong>Import a recording from another platform</strong>
                          <p>
                            Choose Zoom, Teams or Google Meet for recording and download
                            instructions. Create or open a draft meeting, then use its Upload File
                            control above.
                          </p>
                        </>
                      )}
                    </ImportGuides>
                  </Section>
                )}
              </>
            )
          }}
        </RecordStates>
        {id !== null && !record.data && (
          // A recording can still be saved if its meeting was deleted or can't be loaded.
          <AddAudio
            meetingId={id}
            isWanted={false}
            isWorking={isWorking}
            limit={access.data?.limit ?? 0}
          />
        )}
      </UnsavedInputContext>
    </PanelFrame>
  )
}
