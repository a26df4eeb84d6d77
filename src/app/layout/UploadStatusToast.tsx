import { useState } from 'react'
import { createPortal } from 'react-dom'
import type { UploadStatus } from '../../chat/index.ts'
import { useStore } from '../../kit/data/index.ts'
import { UiIcon, type IconName } from '../../kit/icons/index.ts'
import { IconButton } from '../../kit/ui/index.ts'
import { keepNoticeAboveComposer } from '../../kit/ui/layers/keepNoticeAboveComposer.ts'
import { useApp } from '../state/useApp.ts'
import './toasts.css'

/**
 * Shows how the service has processed the files of a message, until the user closes it or a new
 * status arrives.
 */
export function UploadStatusToast() {
  const status = useStore(useApp().chat, (state) => state.uploadStatus)
  const [dismissedStatus, setDismissedStatus] = useState<typeof status>(null)
  if (!status || status === dismissedStatus) return null
  const { indexed = 0, extracted = 0, partial = 0, failed = 0 } = status.summary
  const [tone, icon, title] = getUploadStatusAppearance(status.summary)
  const names = status.files
    .filter((file) => file.status === 'failed')
    .map(({ name, original_name: original, file_id: id }) => name || original || `File ${id}`)

  return createPortal(
    <div
      ref={keepNoticeAboveComposer}
      className="qv-toast qv-upload-status qv-shape-container"
      data-tone={tone}
      role={failed > 0 ? 'alert' : 'status'}
    >
      <div className="qv-upload-headline">
        <strong>
          <UiIcon name={icon} /> {title}
        </strong>
        <IconButton icon="close" label="Close" onClick={() => setDismissedStatus(status)} />
      </div>
      <ul>
        <Count tone="success" icon="check" count={indexed} label="indexed" />
        <Count tone="accent" icon="check" count={extracted} label="ready for reading" />
        <Count tone="warning" icon="bolt" count={partial} label="partial" />
        <Count tone="error" icon="close" count={failed} label="failed" />
      </ul>
      {names.length > 0 && <p>Failed: {names.join(', ')}</p>}
    </div>,
    document.body,
  )
}

function getUploadStatusAppearance({
  failed = 0,
  partial = 0,
  indexed = 0,
}: UploadStatus['summary']) {
  if (failed > 0) return ['error', 'warning', 'Upload Issues'] as const
  if (partial > 0) return ['warning', 'bolt', 'Partially Ready'] as const
  return ['success', 'check', indexed > 0 ? 'Files Indexed' : 'Files Ready'] as const
}

interface CountProps {
  tone: string
  icon: IconName
  count: number
  label: string
}

const Count = ({ tone, icon, count, label }: CountProps) =>
  count > 0 && (
    <li data-tone={tone}>
      <UiIcon name={icon} /> {count} {label}
    </li>
  )
