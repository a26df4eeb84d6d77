import { usePanelAdapter } from '../../kit/context/index.ts'
import { useStudio } from '../panel/useStudio.ts'
import { GUIDANCE } from './prompts.ts'
import { isConceptWithoutModel } from './prototype.ts'
import { usePreviewMesh } from './usePreviewMesh.ts'
import { usePrototypeDraft, usePrototypeSaveState, usePrototypeSession } from './usePrototype.ts'

/** Tells the assistant which 3D prototype is open, and what it contains. Renders nothing. */
export function SharePrototypeWithAssistant() {
  const { busy } = useStudio()
  const { draft, saved, dirty } = usePrototypeSaveState((state) => state)
  const { stage, latestExport } = usePrototypeSession((session) => session)
  // Unlike `draft`, this is never null, but an empty prototype if none is open.
  const draftOrEmpty = usePrototypeDraft((prototype) => prototype)
  const hasShape = draft !== null && !isConceptWithoutModel(draft)
  const { mesh, loading } = usePreviewMesh(draftOrEmpty, hasShape)
  usePanelAdapter({
    view: draft ? `3D Printing · ${stage}` : '3D Printing',
    selected: {
      workspace_id: saved?.id ?? null,
      resource_id: saved?.id ?? null,
      revision: saved?.revision ?? null,
      company_id: draft?.company_id ?? null,
      project_id: draft?.project_id ?? null,
    },
    ...(draft && {
      draft: {
        title: draft.title,
        shape: draft.shape,
        units: draft.units,
        mesh_file_id: draft.mesh_file_id ?? null,
        parameters: JSON.stringify(draft.parameters),
        notes: draft.notes,
        design_brief: JSON.stringify(draft.design_brief),
        references: JSON.stringify(draft.references),
        mesh_proof: mesh ? JSON.stringify(mesh.proof) : null,
        mesh_checked: mesh !== undefined && !loading,
        export_file_id: latestExport?.file ?? null,
      },
    }),
    dirty,
    loading: busy,
    guidance: GUIDANCE,
  })
  return null
}
