/*
 * Draws a row for each document of a review, with preview, download and, for documents the user
 * can manage, further file actions that unfold below the row. At most one row is unfolded at a
 * time. Previews and renames are reported through the callbacks, while copying to the chat and
 * closing use the panel props of `library`. Before the unfolded row changes, the tracker asks
 * about unsaved input.
 */
import { Ellipsis } from 'lucide-react'
import { useState } from 'react'
import { MyFiles } from '../../files/index.ts'
import { UnsavedInputContext, useUnsavedInputTracker } from '../../kit/context/index.ts'
import { AnimatedCollapse } from '../../kit/motion/index.ts'
import { IconButton, List, Row, ServiceDownload, useIsPhone } from '../../kit/ui/index.ts'
import { path } from '../../lib/urls.ts'
import { getDocumentIcon, getDocumentRoleLabel } from './reviewLabels.ts'
import type { ReviewDocumentLink } from './reviews.ts'
import type { ReviewLibrary } from './useReviewLibrary.ts'

interface ReviewDocumentListProps {
  documents: readonly ReviewDocumentLink[]
  library: ReviewLibrary
  /**
   * Called from the row, from its view button and from the file actions, each time with the file's
   * id.
   */
  onPreview: (fileId: number) => void
  /** Called when one of the documents was renamed. */
  onChanged: () => void
}

/** Lists the documents that were reviewed, and those that resulted from the review. */
export function ReviewDocumentList(props: ReviewDocumentListProps) {
  const { documents, library, onPreview, onChanged } = props
  // A single id, so unfolding one row folds the other: with 5 open, a click on 8 sets 8, and
  // another click on 8 sets null.
  const [expandedId, setExpandedId] = useState<number | null>(null)
  // One tracker serves all rows, since unfolding a row may fold the one that holds the input. Its
  // provider is the closest one around `MyFiles`, so input there is registered here and not with a
  // tracker further up.
  const unsavedTracker = useUnsavedInputTracker()
  const isPhone = useIsPhone()
  const { onClose, setPendingInput } = library.panelProps
  // Must stay below the hooks: React needs them to run in the same order on every render, also
  // when the list becomes empty.
  if (documents.length === 0) return null
  return (
    <List aria-label="Review documents">
      {documents.map((document) => {
        const { id, name, mime } = document
        const previewDocument = () => onPreview(id)
        // Has a visible effect only if `can_manage` is set, because other documents have neither
        // the toggle nor the part below the row.
        const areActionsOpen = expandedId === id
        return (
          <Row
            key={id}
            className="qv-review-document"
            startContent={getDocumentIcon(mime)}
            title={<span title={`Preview ${name}`}>{name}</span>}
            note={getDocumentRoleLabel(document)}
            onOpen={previewDocument}
            actions={
              <>
                {/* Hide this button on phones, where a tap on the row opens the preview. */}
                {!isPhone && (
                  <IconButton icon="view" label={`Preview ${name}`} onClick={previewDocument} />
                )}
                {/* Hide this button on phones if the actions below also offer the download. */}
                {!(isPhone && document.can_manage) && (
                  <ServiceDownload
                    href={path`/api/files/${id}/download`}
                    className="qv-icon-action"
                    tone="quiet"
                    title={`Download ${name}`}
                    aria-label={`Download ${name}`}
                  />
                )}
                {document.can_manage && (
                  <IconButton
                    icon={<Ellipsis />}
                    label={`More actions for ${name}`}
                    aria-expanded={areActionsOpen}
                    onClick={() =>
                      unsavedTracker.confirmLeave(
                        () => setExpandedId(areActionsOpen ? null : id),
                        'Discard unsaved changes?',
                      )
                    }
                  />
                )}
              </>
            }
            below={
              document.can_manage && (
                <AnimatedCollapse
                  open={areActionsOpen}
                  role="group"
                  aria-label={`Actions for ${name}`}
                >
                  <UnsavedInputContext value={unsavedTracker}>
                    {/* With `actionOnlyFileId`, this only renders the actions of one file. */}
                    <MyFiles
                      isOpen
                      inPanel
                      actionOnlyFileId={id}
                      allowDelete={false}
                      onPreviewFile={onPreview}
                      onCopyToChat={setPendingInput}
                      onClose={onClose}
                      onFileUpdated={onChanged}
                    />
                  </UnsavedInputContext>
                </AnimatedCollapse>
              )
            }
          />
        )
      })}
    </List>
  )
}
