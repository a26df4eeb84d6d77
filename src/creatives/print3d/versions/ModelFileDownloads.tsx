import { ServiceDownload, Toolbar } from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import type { CadModelFile } from '../requests.ts'

const isDownloadableModelFile = ({ preferred, file_id, kind }: CadModelFile) =>
  preferred && file_id !== null && ['mesh', 'source', 'glb'].includes(kind)

function getModelDownloadLabel({ kind, format }: CadModelFile): string {
  if (kind === 'glb') return 'Download color GLB'
  if (kind === 'mesh') return 'Download STL'
  return format === 'stl' ? 'Download original model (.stl)' : 'Download source (.py)'
}

/** The download buttons for the files of a 3D model. */
export function ModelFileDownloads({ files }: { files: readonly CadModelFile[] }) {
  const downloadableFiles = files.filter(isDownloadableModelFile)
  if (downloadableFiles.length === 0) return null
  return (
    <Toolbar>
      {downloadableFiles.map((file) => (
        <ServiceDownload
          key={file.file_id}
          size="small"
          href={path`/api/files/${file.file_id ?? 0}/download`}
        >
          {getModelDownloadLabel(file)}
        </ServiceDownload>
      ))}
    </Toolbar>
  )
}

/**
 * Returns the model files of a saved prototype version. If the service returned no list, this is
 * only the STL file of the model.
 */
export const getVersionModelFiles = (
  files: readonly CadModelFile[] | null,
  meshFileId: number | null | undefined,
): readonly CadModelFile[] =>
  files ??
  (meshFileId ? [{ kind: 'mesh', file_id: meshFileId, format: 'stl', preferred: true }] : [])
