/*
 * Collects printer settings, scales the model, compares it with the printing space and exports it.
 * The settings go into the design brief of the shared draft, from which the scale controls and the
 * fit check read the printer size. The preview mesh is loaded once here and passed down, so both
 * work with the same geometry. Export depends on two things: whether `useModelExport` permits it,
 * and, for STL and OBJ, whether a current mesh has loaded.
 */
import {
  Button,
  FieldGrid,
  HintText,
  Notice,
  Section,
  ServiceDownload,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { getPrintSettingsPrompt } from '../prompts.ts'
import { isConceptWithoutModel } from '../prototype.ts'
import { usePreviewMesh } from '../usePreviewMesh.ts'
import { usePrototypeDraft, usePrototypeSaveState } from '../usePrototype.ts'
import type { CadPreviewMesh } from '../viewer/triangles.ts'
import { PrototypeBriefTextField } from './PrototypeBriefTextField.tsx'
import { formatModelSize } from './formatModelSize.ts'
import { isTooLargeForPrinter, getPrinterBuildSize } from './printerFit.ts'
import { PreviewMeshStatus } from './PreviewMeshStatus.tsx'
import { PrintSizeField } from './PrintSizeField.tsx'
import { ModelScaleControls } from './ModelScaleControls.tsx'
import { useModelExport } from './useModelExport.ts'

/**
 * The step of the 3D prototype editor in which the user chooses printer settings and exports the
 * model.
 */
export function PrototypePrinterStage() {
  const { prefillChat } = useStudio()
  const prototype = usePrototypeDraft((prototype) => prototype)
  // The scale controls get `previewMesh.mesh` directly, so the height in their placeholder doesn't
  // vanish during a reload. The fit check and the export buttons use the stricter `loadedMesh`
  // below.
  const previewMesh = usePreviewMesh(prototype, !isConceptWithoutModel(prototype))
  // While a new mesh loads, `previewMesh.mesh` is the previous one. Don't check or export that.
  const loadedMesh = previewMesh.loading ? undefined : previewMesh.mesh
  // The prompt for the assistant gets both values, so it is based on the saved prototype and the
  // information whether the draft differs from it. `dirty` also controls the hint to save before
  // an export.
  const { saved, dirty } = usePrototypeSaveState((state) => ({
    saved: state.saved,
    dirty: state.dirty,
  }))
  // An export has two steps for the user: a button calls `exportModelFile` with a format, and a
  // download link appears once `currentExport` is set. The link takes its file and its label from
  // that object, so an `stl` export reads "Download verified STL".
  const { exportModelFile, canExport, currentExport } = useModelExport()
  // STL and OBJ contain the geometry, so they also wait for the mesh: while it loads, or if there
  // is none, both buttons are disabled. The settings backup has no custom mesh in it and checks
  // only `canExport`.
  const canExportMesh = canExport && loadedMesh !== undefined
  return (
    <div className="qv-print-stage">
      <div>
        <h3>Printer preferences</h3>
        <HintText>
          You can leave these blank while you’re designing. They help you check the model before you
          open it in your slicer.
        </HintText>
      </div>
      <PrinterFields />
      <Section
        title="Scale the model"
        hint="Change its overall size while keeping its proportions"
        hidesTitleFromAssistant
      >
        <ModelScaleControls mesh={previewMesh.mesh} />
      </Section>
      {loadedMesh && <PrinterFitCheck mesh={loadedMesh} />}
      <PreviewMeshStatus {...previewMesh} />
      <Toolbar>
        <Button icon="sparkles" onClick={() => prefillChat(getPrintSettingsPrompt(saved, dirty))}>
          Help with print setup
        </Button>
        <Button tone="primary" disabled={!canExportMesh} onClick={() => exportModelFile('stl')}>
          Download STL
        </Button>
        <Button disabled={!canExportMesh} onClick={() => exportModelFile('obj')}>
          Download OBJ
        </Button>
      </Toolbar>
      {dirty && <HintText>Save your changes before exporting the model.</HintText>}
      {currentExport && (
        <div>
          <ServiceDownload href={path`/api/files/${currentExport.file}/download`}>
            Download verified {currentExport.format.toUpperCase()}
          </ServiceDownload>
        </div>
      )}
      <Section
        title="Model checks & prototype backup"
        hint="What was checked and what to review in your slicer"
        hidesTitleFromAssistant
      >
        <HintText>
          These checks cover closed edges, face direction, and positive volume. A model that passes
          may still not print, so check thin walls, supports, clearances, and material yourself. STL
          and OBJ files are in millimeters.
        </HintText>
        <div>
          <Button size="small" disabled={!canExport} onClick={() => exportModelFile('json')}>
            Save prototype settings backup
          </Button>
        </div>
        <HintText>
          You can still open older JSON backups. They include the brief and shape settings, but not
          custom meshes, which stay in their STL files.
        </HintText>
      </Section>
    </div>
  )
}

/**
 * Needs no props or state, because each field finds its value in the draft by its `name`. The
 * assistant names are spelled out since they differ from the default: `printer` would otherwise
 * become `cad_brief_printer`, not `cad_printer`. Keep them stable, because the assistant refers to
 * the fields by these names. The three build sizes can stay blank, and the button that fits the
 * model to the printer is then disabled.
 */
const PrinterFields = () => (
  <>
    <Section
      title="Printer, material & slicing software"
      hint="Optional production preferences"
      hidesTitleFromAssistant
    >
      <FieldGrid columns={3}>
        <PrototypeBriefTextField
          name="printer"
          assistantFieldName="cad_printer"
          label="Printer manufacturer / model"
          limit={190}
          placeholder="As shown on the printer"
        />
        <PrototypeBriefTextField
          name="material"
          assistantFieldName="cad_material"
          label="Material"
          limit={500}
          placeholder="For example: PETG, black"
        />
        <PrototypeBriefTextField
          name="slicer"
          assistantFieldName="cad_slicer"
          label="Slicing software"
          limit={190}
          placeholder="Name and version"
        />
      </FieldGrid>
    </Section>
    <Section
      title="Available printing space"
      hint="The usable width, depth and height inside your printer"
      hidesTitleFromAssistant
    >
      <HintText>
        Enter the usable printing space in millimeters, not the size of the object. Leave unknown
        values blank.
      </HintText>
      <FieldGrid columns={3}>
        <PrintSizeField
          name="build_width_mm"
          assistantFieldName="cad_build_width"
          label="Build width (mm)"
        />
        <PrintSizeField
          name="build_depth_mm"
          assistantFieldName="cad_build_depth"
          label="Build depth (mm)"
        />
        <PrintSizeField
          name="build_height_mm"
          assistantFieldName="cad_build_height"
          label="Build height (mm)"
        />
      </FieldGrid>
    </Section>
  </>
)

/**
 * Displays the size of the loaded model and warns if it exceeds the printing space. The warning is
 * only advice and doesn't block an export. The caller renders this only with a fully loaded mesh,
 * so the size isn't that of a previous model.
 */
function PrinterFitCheck({ mesh }: { mesh: CadPreviewMesh }) {
  // Read from the draft, not from the saved prototype, so the warning follows the build sizes as
  // the user edits them, before anything is saved.
  const brief = usePrototypeDraft(({ design_brief }) => design_brief)
  return (
    <>
      <p>Current model: {formatModelSize(mesh)} (width × depth × height)</p>
      {isTooLargeForPrinter(mesh.proof.bounds_mm, getPrinterBuildSize(brief)) && (
        <Notice tone="warning">
          The model exceeds your available printing space in this orientation. Review its scale or
          orientation in your slicer.
        </Notice>
      )}
    </>
  )
}
