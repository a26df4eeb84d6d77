/*
 * Puts a picture or video into the timeline draft, either from the file library or from an upload.
 * Both ways end in `choose`, which checks the file before it stores the ID, name and type as
 * `visual`. The reason for a refused file is kept locally: the library picker gets it as its
 * selection error, and the card shows it only while the picker is closed. An upload error takes
 * precedence over it on the card.
 */
import { useState } from 'react'
import { FileLibraryPicker } from '../../../files/index.ts'
import type { Action } from '../../../kit/data/index.ts'
import { Button, FileButton, Hint, Refusal, Toolbar } from '../../../kit/ui/index.ts'
import { StudioMediaPlayer } from '../../media/StudioMediaPlayer.tsx'
import { writeSeconds } from '../renders.ts'
import { useVideoStudio } from '../useVideo.ts'
import { changeTimeline } from './changeEdits.ts'
import { faultOfVisual } from './timelineRules.ts'
import { uploadOne } from './uploadOne.ts'
import { useTimelineEdit, useUntilChanged } from './useEdits.ts'

interface VisualCardProps {
  needs: 'image' | 'video'
  isLocked: boolean
  /**
   * Created by the parent and only used here, for running the upload and showing its busy state
   * and error.
   */
  upload: Action
}

/**
 * Filters the browser's file dialog, which users can bypass. That is why `send` also passes the
 * required kind to `uploadOne` and `choose` checks the result.
 */
const ACCEPTED = {
  image: 'image/png,image/jpeg,image/webp',
  video: 'video/mp4,video/quicktime,video/webm',
}

/** Selects the picture or video for a shot. */
export function VisualCard({ needs, isLocked, upload }: VisualCardProps) {
  const studio = useVideoStudio()
  const [isPicking, setPicking] = useState(false)
  const [refusal, refuse] = useUntilChanged<string>()
  const { action, choice, seconds, visual } = useTimelineEdit((edit) => ({
    action: edit.action,
    choice: edit.choice,
    seconds: edit.seconds,
    visual: edit.visual,
  }))
  // Calls `refuse` even if there is no fault, which clears the message of an earlier attempt. With
  // a fault it stops there: the draft keeps its previous visual, and an open picker stays open for
  // another choice.
  const choose = (file: { id: number; name: string; mime: string }) => {
    const fault = faultOfVisual(file, choice)
    refuse(fault)
    if (fault) return
    const { id, name, mime } = file
    // Uses `||` so that an empty name is replaced too. The card's heading falls back only if there
    // is no visual, and would otherwise be blank.
    changeTimeline(studio, { visual: { id, name: name || 'Selected visual', mime } })
    setPicking(false)
  }
  const send = (file: File) => {
    refuse(null)
    // Identifies the edit for which the upload starts. Changing a field replaces `current` but
    // keeps the `original` object, while opening an edit creates a new one. Comparing by reference
    // after the upload therefore tolerates changes made meanwhile, but keeps a late file out of an
    // edit that was opened since.
    const began = studio.getState().timelineEdit?.original
    void upload.run('upload', file.name, async () => {
      const stored = await uploadOne(studio, file, { kinds: [needs] })
      if (studio.getState().timelineEdit?.original === began) choose(stored)
    })
  }
  const place = action === 'insert' ? 'Choose an image for the new shot' : 'Choose an image'
  return (
    <div className="qv-shot-visual qv-shape-container">
      <strong>{visual?.name ?? (needs === 'video' ? 'Select a video' : 'Select an image')}</strong>
      {visual && (
        <StudioMediaPlayer fileId={visual.id} kind={needs} label="Selected replacement visual" />
      )}
      <Toolbar>
        <Button size="small" icon="folder" disabled={isLocked} onClick={() => setPicking(true)}>
          Choose from My Files
        </Button>
        <FileButton
          size="small"
          accept={ACCEPTED[needs]}
          busy={upload.busy}
          disabled={isLocked}
          onFiles={([file]) => file && send(file)}
        >
          {needs === 'video' ? 'Upload video' : 'Upload image'}
        </FileButton>
        {visual && (
          <Button
            size="small"
            tone="quiet"
            disabled={isLocked}
            onClick={() => changeTimeline(studio, { visual: null })}
          >
            Remove selection
          </Button>
        )}
      </Toolbar>
      <Refusal>{upload.error ?? (isPicking ? null : refusal)}</Refusal>
      {choice === 'animate' && (
        <Hint>This image becomes the starting frame. Describe how it should move below.</Hint>
      )}
      {choice === 'video' && (
        <Hint>
          The movie uses the first {writeSeconds(seconds || 4)} seconds of this video. Its existing
          soundtrack follows this version’s audio settings.
        </Hint>
      )}
      <FileLibraryPicker
        isOpen={isPicking}
        title={needs === 'video' ? 'Choose a video to insert' : place}
        initialType={needs}
        selectionError={refusal}
        onSelect={({ id, name, title, mime }) => choose({ id, name: title || name, mime })}
        onClose={() => {
          // Without this, the refusal would move to the card as soon as the picker closes,
          // although the user has abandoned that selection.
          refuse(null)
          setPicking(false)
        }}
      />
    </div>
  )
}
