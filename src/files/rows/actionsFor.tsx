import { Archive, ArchiveRestore, CloudUpload, FolderInput, WandSparkles } from 'lucide-react'
import type { IconChoice } from '../../kit/icons/index.ts'
import { plural } from '../../lib/text.ts'
import { path } from '../../lib/urls.ts'
import { cleanFileTitle, fileDisplayTitle } from '../fileLabels.ts'
import type { FileRecord } from '../fileRecord.ts'
import type { MyFilesProps } from '../library/props.ts'
import type { FileOperations } from './useFileOperations.ts'

/** One thing to do with a file: an icon in a row, words wherever it was asked for. */
export interface FileAction {
  icon: IconChoice
  /** Its tooltip or its words. */
  title: string
  /** What it is called where many files have the same. */
  label: string
  does: { select: () => void } | { download: string } | 'share'
  /** It opens a field among what stands about the file. */
  edits?: true
  disabled?: boolean
  busy?: boolean
  leaves?: boolean
  /** Marks it with the colour of a risk. */
  risk?: string | null
  /** By which styles from outside, and the focus after an edit, find its button. */
  marks?: Record<`data-qv-${string}`, string>
}

const ROW_ACTION = { 'data-qv-row-action': '' }

/** What can be done with a file here, in the order in which it is offered. */
export function actionsFor(
  file: FileRecord,
  operations: FileOperations,
  props: MyFilesProps,
): FileAction[] {
  const { onCopyToChat, onOpenReview, onReviseImage, onPreviewFile, mediaOnly } = props
  const { allowDelete = true } = props
  const { document, review_id, archived } = file
  const title = fileDisplayTitle(file)
  const tellChat = (text: string) => ({ select: () => onCopyToChat?.(text) })
  const isReindexing = operations.action.isBusy(`reindex ${file.id}`)

  const actions: (FileAction | false | null | undefined)[] = [
    mediaOnly &&
      onReviseImage &&
      file.mime.startsWith('image/') && {
        icon: <WandSparkles />,
        title: 'Create image revision',
        label: `Create revision of ${title}`,
        does: { select: () => onReviseImage(file) },
        marks: ROW_ACTION,
      },
    {
      icon: 'edit',
      title: 'Edit title',
      label: 'Edit title',
      does: { select: () => operations.edits.start(file, 'title') },
      edits: true,
      marks: { ...ROW_ACTION, 'data-qv-edits': 'title' },
    },
    {
      icon: 'view',
      title: 'Preview',
      label: `Preview ${title}`,
      does: { select: () => (onPreviewFile ? onPreviewFile(file.id) : operations.preview(file)) },
    },
    onCopyToChat && {
      icon: 'chat',
      title: 'Reference in chat',
      label: 'Reference in chat',
      does: tellChat(
        props.actionOnlyFileId
          ? `Please use "${title}" from my document review.`
          : `[Referencing file: "${cleanFileTitle(title)}" (ID: ${file.id})]`,
      ),
    },
    document?.reindex_allowed && {
      icon: 'refresh',
      title: 'Rebuild searchable document index',
      label: `Reindex ${title}`,
      does: { select: () => void operations.reindex(file) },
      busy: isReindexing,
      disabled: document.pending,
    },
    review_id !== null &&
      onOpenReview && {
        icon: 'shield',
        title: reviewTitle(file),
        label: reviewTitle(file),
        does: { select: () => onOpenReview(review_id) },
        risk: file.review_risk,
      },
    {
      icon: 'download',
      title: 'Download',
      label: 'Download',
      does: { download: path`/api/files/${file.id}/download` },
    },
    onCopyToChat && {
      icon: <CloudUpload />,
      title: 'Save to Google Drive',
      label: 'Save to Google Drive',
      does: tellChat(`Save "${title}" to my Google Drive`),
    },
    onCopyToChat && {
      icon: 'link',
      title: 'Get share link',
      label: 'Get share link',
      does: tellChat(`Share "${title}"`),
    },
    {
      icon: <FolderInput />,
      title: 'Share to project',
      label: 'Share to project',
      does: 'share',
      marks: ROW_ACTION,
    },
    operations.canArchive && {
      icon: archived ? <ArchiveRestore /> : <Archive />,
      title: archived ? 'Unarchive' : 'Archive — keeps history and storage',
      label: `${archived ? 'Unarchive' : 'Archive'} ${title}`,
      does: { select: () => void operations.archive(file) },
      busy: operations.archivingId === file.id,
      leaves: operations.isLeaving(file),
      disabled: operations.action.isBusy('archive'),
    },
    allowDelete && {
      icon: 'delete',
      title: 'Delete',
      label: 'Delete',
      does: { select: () => operations.reviewDeletion([file.id]) },
      marks: ROW_ACTION,
    },
  ]
  return actions.filter((action): action is FileAction => Boolean(action))
}

function reviewTitle({ review_status, review_findings, review_risk }: FileRecord): string {
  if (review_status === 'in_progress') return 'Review in progress — click to open'
  const parts = [
    review_findings !== null && plural(review_findings, 'finding'),
    review_risk && `${review_risk} risk`,
  ].filter(Boolean)
  return parts.length > 0 ? `Open document review (${parts.join(', ')})` : 'Open document review'
}
