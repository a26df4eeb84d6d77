import { useState } from 'react'
import { useActionRunner, useLoad, useObjectUrl } from '../../../kit/data/index.ts'
import { UiIcon } from '../../../kit/icons/index.ts'
import {
  Button,
  Chip,
  Chips,
  ErrorNotices,
  canDisplayPdf,
  HintText,
  ModalDialog,
  Notice,
  PdfPages,
  ServiceDownload,
  Skeleton,
  useMediaFile,
} from '../../../kit/ui/index.ts'
import { createHttpClient } from '../../../lib/http.ts'
import { loadReceipt, type ExpenseReceipt, type ReceiptFile, type ReceiptId } from './receipts.ts'

interface ReceiptPreviewProps {
  receipt: ExpenseReceipt
  onClose: () => void
}

/** Shows the files of a receipt in a full-screen dialog. */
export function ReceiptPreview({ receipt, onClose }: ReceiptPreviewProps) {
  const { files } = receipt
  const [fileIndex, setFileIndex] = useState(0)
  const file = files[fileIndex]
  return (
    <ModalDialog
      title={`Receipt #${receipt.id}`}
      size="full"
      toolGroup="expense"
      className="qv-receipt-preview"
      closeLabel="Close preview"
      onClose={onClose}
      actions={
        file && (
          <ServiceDownload size="small" href={file.download_url}>
            Download copy
          </ServiceDownload>
        )
      }
    >
      {files.length > 1 && (
        <Chips role="group" aria-label="Receipt file">
          {files.map(({ id, name }, index) => (
            <Chip
              key={id}
              label={`File ${index + 1}`}
              title={name}
              pressed={index === fileIndex}
              onClick={() => setFileIndex(index)}
            />
          ))}
        </Chips>
      )}
      {!file && <Notice>This receipt has no file.</Notice>}
      {file && <ReceiptFileView key={file.id} file={file} />}
    </ModalDialog>
  )
}

const UNAVAILABLE = 'Preview unavailable.'

function ReceiptFileView({ file }: { file: ReceiptFile }) {
  if (!file.preview_url) return <Notice tone="error">{UNAVAILABLE}</Notice>
  return file.mime === 'application/pdf' ? <ReceiptPdf file={file} /> : <ReceiptPhoto file={file} />
}

function ReceiptPhoto({ file }: { file: ReceiptFile }) {
  const image = useMediaFile(file.preview_url, {
    accept: 'image/*',
    messages: { failed: UNAVAILABLE },
  })
  const [isBroken, setBroken] = useState(false)
  if (isBroken || image.error) return <Notice tone="error">{image.error ?? UNAVAILABLE}</Notice>
  if (!image.src) return <Skeleton shape="cards" count={1} />
  return <img alt="Receipt copy" src={image.src} onError={() => setBroken(true)} />
}

const fetchFile = createHttpClient({ errorMessageSources: [], fallbackMessage: UNAVAILABLE })

/**
 * Displays a receipt's file as a PDF, even if the server reports another type, because a file
 * displayed as HTML could run scripts in the user's session.
 */
function ReceiptPdf({ file }: { file: ReceiptFile }) {
  const pdf = useLoad(['receipt file', file.preview_url], async (signal) => {
    const bytes = await fetchFile(file.preview_url, { read: 'blob', signal })
    return new Blob([bytes], { type: 'application/pdf' })
  })
  const url = useObjectUrl(pdf.data)
  const [isBroken, setBroken] = useState(false)
  if (isBroken) return <Notice tone="error">{UNAVAILABLE}</Notice>
  if (pdf.error) return <ErrorNotices loadState={pdf} />
  if (!url) return <Skeleton shape="text" label="Loading PDF…" />
  if (!canDisplayPdf())
    return <PdfPages address={url} aria-label="Receipt PDF" onError={() => setBroken(true)} />
  return (
    <>
      <HintText>If your device cannot display this PDF, choose Download copy.</HintText>
      <iframe title="Receipt PDF" src={url} />
    </>
  )
}

/** Thumbnail of a receipt, or a file icon if there is none. */
export function ReceiptThumbnail({ url = '' }: { url?: string | undefined }) {
  const image = useMediaFile(url, { accept: 'image/*' })
  const [isBroken, setBroken] = useState(false)
  return (
    <span className="qv-receipt-thumbnail">
      {image.src && !isBroken ? (
        <img
          alt="Receipt thumbnail"
          loading="lazy"
          src={image.src}
          onError={() => setBroken(true)}
        />
      ) : (
        <UiIcon name="file" />
      )}
    </span>
  )
}

/** Buttons that open the receipts of a submitted expense. */
export function ReceiptLinks({ ids }: { ids: readonly ReceiptId[] }) {
  const [previewedReceipt, setPreviewedReceipt] = useState<ExpenseReceipt | null>(null)
  const action = useActionRunner()
  return (
    <>
      {ids.map((id) => (
        <Button
          key={id}
          tone="quiet"
          size="small"
          busy={action.isBusy(`open ${id}`)}
          onClick={() =>
            void action.run(`open ${id}`, async () => setPreviewedReceipt(await loadReceipt(id)))
          }
        >
          Receipt #{id}
        </Button>
      ))}
      <ErrorNotices actionRunner={action} />
      {previewedReceipt && (
        <ReceiptPreview receipt={previewedReceipt} onClose={() => setPreviewedReceipt(null)} />
      )}
    </>
  )
}
