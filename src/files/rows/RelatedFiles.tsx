import { ChevronRight } from 'lucide-react'
import { useState } from 'react'
import { UiIcon } from '../../kit/icons/index.ts'
import { AnimatedCollapse } from '../../kit/motion/index.ts'
import { fileMimeIcon } from '../fileLabels.ts'
import type { FileRecord, RelatedFile } from '../fileRecord.ts'
import type { FileOrigin } from '../library/fileQuery.ts'
import type { FileList } from '../library/useFileList.ts'

/** Lists the outputs that were made from an upload, or the uploads that an output was made from. */
export function RelatedFiles({ file, list }: { file: FileRecord; list: FileList }) {
  const [isOpen, setOpen] = useState(false)
  const isUpload = list.query.origin === 'uploads'
  const related = isUpload ? file.related_outputs : file.related_uploads
  if (related.length === 0) return null
  const origin = isUpload ? 'outputs' : 'uploads'
  return (
    <div className="qv-file-related">
      <button type="button" aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
        <ChevronRight aria-hidden="true" />
        Related {origin} ({related.length})
      </button>
      <AnimatedCollapse open={isOpen}>
        {related.map((relatedFile) => (
          <button
            key={relatedFile.id}
            type="button"
            title={`Open ${relatedFile.title || relatedFile.name}`}
            onClick={() => showFileInList(list, relatedFile, origin)}
          >
            <UiIcon name={fileMimeIcon(relatedFile.mime)} />
            {relatedFile.title || relatedFile.name}
          </button>
        ))}
      </AnimatedCollapse>
    </div>
  )
}

const showFileInList = (list: FileList, { id }: RelatedFile, origin: FileOrigin) =>
  list.search('', { origin, libraryView: 'all', type: 'all', focusFileId: id })
