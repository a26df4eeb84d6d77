import { bindFields } from '../../kit/data/index.ts'
import { Button, Select, ViewSwitch } from '../../kit/ui/index.ts'
import { SelectedFilesToolbar, BulkToggle } from './SelectedFilesToolbar.tsx'
import { FileFilters } from './FileFilters.tsx'
import { FileOperationDialogs } from './FileOperationDialogs.tsx'
import { FileResults } from './FileResults.tsx'
import type { MyFilesProps } from './props.ts'
import { FilesUploadButton } from './FilesUploadButton.tsx'
import { useFileLibrary } from './useFileLibrary.ts'

const SOURCES = [
  { value: 'outputs', label: 'QV created' },
  { value: 'uploads', label: 'Uploaded' },
  { value: 'all', label: 'All' },
] as const

const ALL_IMAGES = 'image'
const FORMATS = [
  { value: ALL_IMAGES, label: 'ALL' },
  ...['PNG', 'JPG', 'SVG', 'GIF', 'WEBP'].map((label) => ({
    value: `image_${label.toLowerCase()}`,
    label,
  })),
]

/** Shows the user's stored images, for use within a tool that creates new ones. */
export function StoredImagesPanel(props: MyFilesProps) {
  const library = useFileLibrary(props, {
    defaultQuery: { origin: 'outputs', type: ALL_IMAGES },
    startView: 'grid',
  })
  const { list } = library
  if (!props.isOpen) return null
  const field = bindFields(list.query, list.changeQuery)
  return (
    <section className="qv-files-images" aria-label="Images">
      <header className="qv-files-tools">
        <h2>Images</h2>
        {props.onCreateImage && (
          <Button tone="primary" size="small" onClick={props.onCreateImage}>
            + Create new
          </Button>
        )}
        <FilesUploadButton list={list} tone="secondary" />
        <BulkToggle library={library} />
        <ViewSwitch label="File view" view={library.view} onChange={library.changeView} />
      </header>
      <SelectedFilesToolbar library={library} />
      <FileFilters list={list} placeholder="Search images…" anyType={ALL_IMAGES}>
        <Select aria-label="Image source" options={SOURCES} {...field('origin')} />
        <Select aria-label="Image type" options={FORMATS} {...field('type')} />
      </FileFilters>
      <FileResults library={library} />
      <FileOperationDialogs
        isOpen={props.isOpen}
        operations={library.operations}
        onDeleted={library.handleDeleted}
      />
    </section>
  )
}
