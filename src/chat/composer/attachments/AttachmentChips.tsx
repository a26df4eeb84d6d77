import { memo, useEffect, useId, useRef } from 'react'
import { UiIcon } from '../../../kit/icons/index.ts'
import { formatBytes } from '../../../lib/text.ts'
import { DismissButton } from '../DismissButton.tsx'
import { useComposer, useComposerStore } from '../useComposer.ts'
import { AttachmentPreparationStatus } from './AttachmentPreparationStatus.tsx'
import './attachments.css'

/** The files attached to the next message. */
export function AttachmentChips() {
  const files = useComposer((state) => state.files)
  if (files.length === 0) return null
  return (
    <ul className="qv-composer-files" aria-label="Attached files">
      {files.map((file) => (
        <AttachmentChip key={getOrCreateFileKey(file)} file={file} />
      ))}
    </ul>
  )
}

const AttachmentChip = memo(function AttachmentChip({ file }: { file: File }) {
  const composer = useComposerStore()
  const nameId = useId()
  const chip = useRef<HTMLLIElement>(null)
  useEffect(() => {
    // Wait for the next frame before scrolling to the new file. Scrolling right away would force an
    // additional layout, which makes pasting a long text slow.
    const frame = requestAnimationFrame(() => chip.current?.scrollIntoView({ block: 'nearest' }))
    return () => cancelAnimationFrame(frame)
  }, [])
  return (
    <li ref={chip} className="qv-composer-file qv-shape-row">
      <UiIcon name="file" />
      <div>
        <b id={nameId} title={file.name}>
          {file.name}
        </b>
        <small>
          {file.type || 'text/plain'} · {formatBytes(file.size, 'chip')}
        </small>
        <AttachmentPreparationStatus file={file} />
      </div>
      <DismissButton
        label="Remove file"
        aria-describedby={nameId}
        onDismiss={() => composer.removeFile(file)}
      />
    </li>
  )
})

const fileKeys = new WeakMap<File, number>()
let lastKey = 0

/**
 * Returns a React key for the file. Its name can't be the key, because two files may have the same
 * name.
 */
function getOrCreateFileKey(file: File): number {
  const key = fileKeys.get(file) ?? ++lastKey
  fileKeys.set(file, key)
  return key
}
