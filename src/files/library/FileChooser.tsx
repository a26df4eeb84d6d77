import { PanelFrame, PanelTabs, ViewSwitch } from '../../kit/ui/index.ts'
import type { FileRecord } from '../fileRecord.ts'
import { FileFilters } from './FileFilters.tsx'
import { FileOperationDialogs } from './FileOperationDialogs.tsx'
import { FileResults } from './FileResults.tsx'
import type { MyFilesProps } from './props.ts'
import { useFileLibrary } from './useFileLibrary.ts'

const SECTIONS = [
  { value: 'all', label: 'All files' },
  { value: 'uploads', label: 'Uploads' },
  { value: 'outputs', label: 'Outputs' },
] as const

/** Lets the user choose one of the stored files. `FileResults` calls `onSelectFile`. */
export function FileChooser(props: MyFilesProps & { onSelectFile: (file: FileRecord) => void }) {
  const library = useFileLibrary(props, {
    defaultQuery: {},
    startView: 'grid',
    acceptsTabRequests: true,
  })
  const { list } = library
  return (
    <>
      <div className="qv-files-ground" data-qv-ground="">
        <PanelFrame
          icon="folder"
          title="My Files"
          actions={
            <ViewSwitch label="File view" view={library.view} onChange={library.changeView} />
          }
          isOpen={props.isOpen}
          inPanel={props.inPanel ?? false}
          onClose={props.onClose}
          closeLabel="Close My Files"
          toolGroup="pf"
          subheader={
            <PanelTabs
              label="My Files sections"
              value={list.query.origin}
              onChange={(origin) => list.changeQuery({ origin })}
              options={SECTIONS}
            />
          }
        >
          <FileFilters list={list} />
          <FileResults library={library} />
        </PanelFrame>
      </div>
      <FileOperationDialogs
        isOpen={props.isOpen}
        operations={library.operations}
        onDeleted={library.handleDeleted}
      />
    </>
  )
}
