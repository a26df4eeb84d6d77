import { Archive, ArchiveRestore, CloudUpload, FolderInput, WandSparkles } from 'lucide-react'
import type { IconChoice } from '../../kit/icons/index.ts'
import { formatCountWithNoun } from '../../lib/text.ts'
import { path } from '../../lib/urls.ts'
import { removeReferenceSyntaxFromTitle, fileDisplayTitle } from '../fileLabels.ts'
import type { FileRecord } from '../fileRecord.ts'
import type { MyFilesProps } from '../library/props.ts'
import type { FileOperations } from './useFileOperations.ts'

/** An action for a file. Rows show it as an icon, menus as text. */
export interface FileAction {
  icon: IconChoice
  /** The icon's tooltip, or the text in a menu. */
  title: string
  /** Accessible name of the icon. Can include the file's title. */
  label: string
  /** What the action does: call a function, download from a URL, or open the menu of projects. */
  command: { select: () => void } | { downloadUrl: string } | { opensShareMenu: true }
  /** Whether the action opens a text field in the file's details. */
  opensEditor?: true
  disabled?: boolean
  busy?: boolean
  hidesRow?: boolean
  /** Risk level that the document review has found. It determines the color of the icon. */
  risk?: string | null
  /**
   * Data attributes of the action's button. Style sheets select the button by them, and
   * `data-qv-edits` is used to focus it again after an edit.
   */
  dataAttributes?: Record<`data-qv-${string}`, string>
}

const ROW_ACTION = { 'data-qv-row-action': '' }

/** Returns the actions for a file, in the order in which they are displayed. */
export function getFileActions(
  file: FileRecord,
  operations: FileOperations,
  props: MyFilesProps,
): FileAction[] {
  const { onCopyToChat, onOpenReview, onReviseImage, onPreviewFile, mediaOnly } = props
  const { allowDelete = true } = props
  const { document, review_id, archived } = file
  const title = fileDisplayTitle(file)
  const getCopyToChatCommand = (text: string) => ({ select: () => onCopyToChat?.(text) })

  const actions: (FileAction | false | null | undefined)[] = [
    mediaOnly &&
      onReviseImage &&
      file.mime.startsWith('image/') && {
        icon: <WandSparkles />,
        title: 'Create image revision',
        label: `Create revision of ${title}`,
        command: { select: () => onReviseImage(file) },
        dataAttributes: ROW_ACTION,
      },
    {
      icon: 'edit',
      title: 'Edit title',
      label: 'Edit title',
      command: { select: () => operations.edits.startEdit(file, 'title') },
      opensEditor: true,
      dataAttributes: { ...ROW_ACTION, 'data-qv-edits': 'title' },
    },
    {
      icon: 'view',
      title: 'Preview',
      label: `Preview ${title}`,
      command: {
        select: () => (onPreviewFile ? onPreviewFile(file.id) : operations.preview(file)),
      },
    },
    onCopyToChat && {
      icon: 'chat',
      title: 'Reference in chat',
      label: 'Reference in chat',
      command: getCopyToChatCommand(
        props.actionOnlyFileId
          ? `Please use "${title}" from my document review.`
          : `[Referencing file: "${removeReferenceSyntaxFromTitle(title)}" (ID: ${file.id})]`,
      ),
    },
    document?.reindex_allowed && {
      icon: 'refresh',
      title: 'Rebuild searchable document index',
      label: `Reindex ${title}`,
      command: { select: () => void operations.reindex(file) },
      busy: operations.action.isBusy(`reindex ${file.id}`),
      disabled: document.pending,
    },
    review_id !== null &&
      onOpenReview && {
        icon: 'shield',
        title: getReviewActionLabel(file),
        label: getReviewActionLabel(file),
        command: { select: () => onOpenReview(review_id) },
        risk: file.review_risk,
      },
    {
      icon: 'download',
      title: 'Download',
      label: 'Download',
      command: { downloadUrl: path`/api/files/${file.id}/download` },
    },
    onCopyToChat && {
      icon: <CloudUpload />,
      title: 'Save to Google Drive',
      label: 'Save to Google Drive',
      command: getCopyToChatCommand(`Save "${title}" to my Google Drive`),
    },
    onCopyToChat && {
      icon: 'link',
      title: 'Get share link',
      label: 'Get share link',
      command: getCopyToChatCommand(`Share "${title}"`),
    },
    {
      icon: <FolderInput />,
      title: 'Share to project',
      label: 'Share to project',
      command: { opensShareMenu: true },
      dataAttributes: ROW_ACTION,
    },
    operations.canArchive && {
      icon: archived ? <ArchiveRestore /> : <Archive />,
      title: archived ? 'Unarchive' : 'Archive — keeps history and storage',
      label: `${archived ? 'Unarchive' : 'Archive'} ${title}`,
      command: { select: () => void operations.toggleArchived(file) },
      busy: operations.archivingId === file.id,
      hidesRow: operations.isBeingRemovedFromList(file),
      disabled: operations.action.isBusy('archive'),
    },
    allowDelete && {
      icon: 'delete',
      title: 'Delete',
      label: 'Delete',
      command: { select: () => operations.reviewDeletion([file.id]) },
      dataAttributes: ROW_ACTION,
    },
  ]
  return actions.filter((action): action is FileAction => Boolean(action))
}

function getReviewActionLabel({ review_status, review_findings, review_risk }: FileRecord): string {
  if (review_status === 'in_progress') return 'Review in progress — click to open'
  const parts = [
    review_findings !== null && formatCountWithNoun(review_findings, 'finding'),
    review_risk && `${review_risk} risk`,
  ].filter(Boolean)
  return parts.length > 0 ? `Open document review (${parts.join(', ')})` : 'Open document review'
}
