/*
 * Wraps the canvas in a viewer with buttons for rotation, zoom, mesh edges and an enlarged dialog.
 * The triangles and the view are held here, above the canvas, so they survive when the canvas is
 * replaced on enlarging or closing. Both the toolbar and dragging change the same view state,
 * which flows down to the canvas and causes a redraw.
 */
import { RotateCcw, RotateCw } from 'lucide-react'
import { useState } from 'react'
import {
  Button,
  CheckboxField,
  ModalDialog,
  Notice,
  RangeField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { ModelCanvas } from './ModelCanvas.tsx'
import { MAX_WITH_EDGES, type ModelView } from './setUpMeshRenderer.ts'
import type { CadPreviewMesh } from './triangles.ts'
import { useModelTriangles } from './useModelTriangles.ts'
import './viewer.css'

const INITIAL_VIEW: ModelView = { spin: -0.55, tilt: 0.25, zoom: 1, edges: false }
/**
 * About 17 degrees, so 21 clicks make roughly a full turn.
 */
const RADIANS_PER_CLICK = 0.3

/** Displays a 3D model, which the user can rotate by dragging. */
export function StlModelViewer({ mesh }: { mesh: CadPreviewMesh }) {
  const [isLarge, setLarge] = useState(false)
  const [view, setView] = useState(INITIAL_VIEW)
  const { model, error, isLoading } = useModelTriangles(mesh)
  // Uses the count reported with the mesh, so the checkbox can be disabled before the triangles
  // have loaded. The renderer applies the same limit to the triangles it really has: exactly
  // 300,000 still get edges, 300,001 don't.
  const isDetailed = mesh.proof.triangles > MAX_WITH_EDGES
  // Builds on the latest state, so quick clicks add up. The spin isn't limited, unlike the tilt
  // when dragging, because turning past a full circle is harmless.
  const rotateModel = (angle: number) =>
    setView(({ spin, ...rest }) => ({ ...rest, spin: spin + angle }))
  // Built once and placed either in the page or in the dialog, never in both, so only one canvas
  // exists for the model. "Reset view" in its toolbar restores the angles and the zoom but keeps
  // the edge setting.
  const modelViewer = (
    <div className="qv-model-viewer" data-large={isLarge || undefined}>
      {isLoading && <p role="status">Loading full-detail model…</p>}
      {error && <Notice tone="error">{error}</Notice>}
      {model && (
        // A canvas can't be used again after it has lost its WebGL context, so each model gets a
        // new one, and so does the enlarged view.
        <ModelCanvas
          key={`${model.id} ${isLarge}`}
          triangles={model.triangles}
          view={view}
          onChangeView={setView}
        />
      )}
      <Toolbar>
        <Button
          size="small"
          aria-label="Rotate left"
          onClick={() => rotateModel(-RADIANS_PER_CLICK)}
        >
          <RotateCcw aria-hidden="true" />
        </Button>
        <Button
          size="small"
          aria-label="Rotate right"
          onClick={() => rotateModel(RADIANS_PER_CLICK)}
        >
          <RotateCw aria-hidden="true" />
        </Button>
        <Button
          size="small"
          tone="quiet"
          onClick={() => setView(({ edges }) => ({ ...INITIAL_VIEW, edges }))}
        >
          Reset view
        </Button>
        <RangeField
          label="Zoom"
          aria-label="3D zoom"
          min={0.5}
          max={2.5}
          step={0.1}
          value={view.zoom}
          format={(zoom) => `${Math.round(zoom * 100)}%`}
          onChange={(zoom) => setView((current) => ({ ...current, zoom }))}
        />
        <CheckboxField
          label="Mesh edges"
          value={view.edges}
          disabled={isDetailed}
          title={
            isDetailed
              ? 'Mesh edges are available on smaller models to keep the viewer responsive.'
              : undefined
          }
          onChange={(edges) => setView((current) => ({ ...current, edges }))}
        />
        <small>Drag to rotate{isDetailed && ' · high detail'}</small>
      </Toolbar>
    </div>
  )
  return (
    <>
      <div>
        <Button size="small" tone="quiet" onClick={() => setLarge(true)}>
          Enlarge model
        </Button>
      </div>
      {isLarge ? (
        <ModalDialog
          size="full"
          title="Inspect your model"
          closeLabel="Close viewer"
          onClose={() => setLarge(false)}
        >
          {modelViewer}
        </ModalDialog>
      ) : (
        modelViewer
      )}
    </>
  )
}
