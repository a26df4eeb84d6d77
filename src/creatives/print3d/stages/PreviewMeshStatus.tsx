import { Notice } from '../../../kit/ui/index.ts'
import type { ModelMesh } from '../usePreviewMesh.ts'

/** Says that the 3D mesh of a prototype is loading, or why it couldn't be loaded. */
export function PreviewMeshStatus({ message, loading, retry }: Omit<ModelMesh, 'mesh'>) {
  if (!message) return null
  if (loading) return <p role="status">{message}</p>
  return (
    <Notice tone="error" onRetry={retry}>
      {message}
    </Notice>
  )
}
