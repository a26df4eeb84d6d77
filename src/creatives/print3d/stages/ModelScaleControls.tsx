/*
 * Edits a single value, `scale_height_mm` in the design brief, in three ways: the user types it,
 * has it calculated from the printer size, or clears it. The bounds of the mesh passed in supply
 * the placeholder and the input for the calculation, and the printer size comes from the same
 * brief. Without a model file in the draft, the field and the fit button are disabled.
 */
import { Button, HintText, Toolbar } from '../../../kit/ui/index.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { usePrototypeBriefField, usePrototypeDraft } from '../usePrototype.ts'
import type { CadPreviewMesh } from '../viewer/triangles.ts'
import { getLargestPrintableHeight, getPrinterBuildSize } from './printerFit.ts'
import { PrintSizeField } from './PrintSizeField.tsx'

const OUT_OF_RANGE =
  'This scale is outside the supported model range. Enter a smaller final height.'

/** Sets the height of the printed model, or fits it into the printer. */
export function ModelScaleControls({ mesh }: { mesh: CadPreviewMesh | undefined }) {
  const { busy, toast } = useStudio()
  const hasModel = usePrototypeDraft(({ mesh_file_id }) => Boolean(mesh_file_id))
  const brief = usePrototypeDraft(({ design_brief }) => design_brief)
  // The buttons below change the same height as the field.
  const [height, setHeight] = usePrototypeBriefField('scale_height_mm')
  const buildSpace = getPrinterBuildSize(brief)
  // One blank or zero size is enough to disable the fit button: `[220, 220, null]` gives `false`.
  const isBuildSpaceKnown = buildSpace.every((size) => size)
  /** Width, depth and height of the model, in millimeters. */
  const modelSizes = mesh?.proof.bounds_mm
  // The height is the third entry. For bounds of `[40, 30, 25.5]` the empty field shows `25.50` as
  // its placeholder.
  const modelHeight = modelSizes?.[2]
  const scaleToFitPrinter = () => {
    // `null` means that no usable height was found. The brief then keeps its current height, and
    // the user sees only the error message.
    const newHeight = modelSizes ? getLargestPrintableHeight(modelSizes, buildSpace) : null
    if (newHeight === null) toast(OUT_OF_RANGE, 'error')
    else setHeight(newHeight)
  }
  return (
    <>
      <HintText>
        The preview and exported STL will update to match. Your original upload in My Files won’t
        change. If a part has to fit something else, check its clearances before you shrink it.
      </HintText>
      <PrintSizeField
        name="scale_height_mm"
        label="Final model height (mm)"
        disabled={!hasModel}
        placeholder={modelHeight?.toFixed(2) ?? 'Create a model first'}
      />
      <Toolbar>
        <Button
          size="small"
          disabled={busy || !hasModel || !modelSizes || !isBuildSpaceKnown}
          onClick={scaleToFitPrinter}
        >
          Fit within printing space
        </Button>
        <Button
          size="small"
          tone="quiet"
          disabled={busy || !height}
          onClick={() => setHeight(null)}
        >
          Use original size
        </Button>
      </Toolbar>
      {!hasModel && (
        <HintText>
          For a simple editable shape, change its dimensions in Design. For a custom object, create
          or import the STL first.
        </HintText>
      )}
    </>
  )
}
