import { Button, Notice, PanelTabs, TextField, Toolbar } from '../../kit/ui/index.ts'
import { useItemSaveHandler } from '../items/useItemSaveHandler.ts'
import { SaveButton } from '../kit/SaveButton.tsx'
import { useStudio } from '../panel/useStudio.ts'
import { STAGES, type Stage } from './create3dPrintEditor.ts'
import { newCadDocument } from './prototype.ts'
import type { ImportActions } from './PrintStudio.tsx'
import { PrototypeDesignStage } from './stages/PrototypeDesignStage.tsx'
import { PrototypeModelStage } from './stages/PrototypeModelStage.tsx'
import { PrototypePrinterStage } from './stages/PrototypePrinterStage.tsx'
import { PrototypeReferencesStage } from './stages/PrototypeReferencesStage.tsx'
import { use3dModelJobs } from './use3dModelJobs.ts'
import { usePrintSession, usePrototype, usePrintEditor, usePrintState } from './usePrintEditor.ts'
import { SavedModelDownloads } from './versions/SavedModelDownloads.tsx'
import { PrototypeVersionsList } from './versions/PrototypeVersionsList.tsx'

/**
 * Editor for the open 3D prototype, with a tab for each stage, such as "Design" or "Create STL".
 */
export function PrintPrototypeEditor({ imports }: { imports: ImportActions }) {
  const { busy, toast } = useStudio()
  const { run, editor, showStage, open, start, close, restoreVersion, confirmDiscard } =
    usePrintEditor()
  const { saved, dirty, isDraftStored } = usePrintState((state) => ({
    saved: state.saved,
    dirty: state.dirty,
    isDraftStored: state.isDraftStored,
  }))
  const { stage, isOpening, canUndo, canRedo } = usePrintSession((session) => ({
    isOpening: session.isOpening,
    // A prototype that was never saved has no versions.
    stage: session.stage === 'Versions' && !saved ? 'Design' : session.stage,
    canUndo: session.canUndo,
    canRedo: session.canRedo,
  }))
  // Call this here and not in a single stage, so that a finished model is loaded no matter which
  // stage is open.
  const jobs = use3dModelJobs()
  const save = useItemSaveHandler('3D & Print', editor, run, 'Prototype and design brief saved.')
  const discardDraftAndReloadPrototype = () => {
    if (!saved || !confirmDiscard()) return
    void run(async () => {
      await open(saved.id)
      toast('Loaded the latest saved version. Your local draft was discarded.')
    })
  }
  const stages = Object.entries(STAGES).filter(([key]) => key !== 'Versions' || saved)
  return (
    // This element is focused when the user opens a prototype from the list. Screen readers then
    // announce its name.
    <section className="qv-print" aria-label={saved?.name ?? 'New idea'}>
      <div className="qv-print-bar">
        <Toolbar>
          <Button
            size="small"
            tone="quiet"
            icon="back"
            disabled={busy}
            onClick={() => {
              if (confirmDiscard()) close()
            }}
          >
            All prototypes
          </Button>
          <Button
            size="small"
            tone="quiet"
            icon="add"
            disabled={busy}
            onClick={() => {
              if (confirmDiscard()) start(newCadDocument())
            }}
          >
            New prototype
          </Button>
        </Toolbar>
        <Toolbar>
          <PrototypeTitleField />
          <span role="status">
            {saved ? `Version ${saved.revision}` : 'New idea'}
            {dirty && ' · Unsaved changes'}
          </span>
          <SaveButton size="small" busy={busy} disabled={!dirty} onClick={save}>
            Save
          </SaveButton>
          <PrototypeUndoRedoButtons canUndo={canUndo} canRedo={canRedo} />
          <Button
            size="small"
            disabled={!saved}
            aria-pressed={stage === 'Versions'}
            onClick={() => showStage('Versions')}
          >
            Versions
          </Button>
        </Toolbar>
      </div>
      {!isDraftStored && (
        <Notice tone="warning">
          Browser recovery is unavailable. Save before closing this panel.
        </Notice>
      )}
      {saved?.data.mesh_file_id && (
        <SavedModelDownloads
          key={`downloads ${saved.id} ${saved.revision}`}
          id={saved.id}
          revision={saved.revision}
          mesh={saved.data.mesh_file_id}
          onVersions={() => showStage('Versions')}
        />
      )}
      {dirty && (
        <Toolbar>
          <small>You have unsaved changes. Create model saves them before starting.</small>
          {saved && (
            <Button
              size="small"
              tone="quiet"
              disabled={busy}
              onClick={discardDraftAndReloadPrototype}
            >
              Discard draft / reload
            </Button>
          )}
        </Toolbar>
      )}
      <PanelTabs
        label="3D workflow"
        value={stage}
        onChange={showStage}
        options={stages.map(([value, label]) => ({ value: value as Stage, label }))}
      />
      {stage !== 'Versions' && (
        // When a button in one stage opens another stage, the focus moves to this element, so that
        // screen readers announce the name of the new stage.
        <div key={stage} role="group" aria-label={STAGES[stage]} inert={isOpening}>
          {stage === 'Design' && <PrototypeDesignStage />}
          {stage === 'References & mockups' && <PrototypeReferencesStage />}
          {stage === 'Create STL' && <PrototypeModelStage imports={imports} jobs={jobs} />}
          {stage === 'Printer preferences' && <PrototypePrinterStage />}
        </div>
      )}
      {stage === 'Versions' && saved && (
        <PrototypeVersionsList
          key={`versions ${saved.id} ${saved.revision}`}
          id={saved.id}
          onRestore={(revision, data) => {
            if (!confirmDiscard()) return
            void run(async () => {
              await restoreVersion(saved.id, data)
              toast(
                `Version ${revision} loaded as a draft. Save to create a new version; existing history is kept.`,
              )
            })
          }}
        />
      )}
    </section>
  )
}

function PrototypeTitleField() {
  const { change } = usePrintEditor()
  const title = usePrototype((prototype) => prototype.title)
  const isOpening = usePrintSession((session) => session.isOpening)
  return (
    <TextField
      label="Prototype title"
      hideLabel
      maxLength={190}
      value={title}
      readOnly={isOpening}
      onChange={(title) => change((prototype) => ({ ...prototype, title }), 'title')}
    />
  )
}

function PrototypeUndoRedoButtons({ canUndo, canRedo }: { canUndo: boolean; canRedo: boolean }) {
  const { busy } = useStudio()
  const { undo, redo } = usePrintEditor()
  return (
    <>
      <Button size="small" tone="quiet" disabled={busy || !canUndo} onClick={undo}>
        Undo
      </Button>
      <Button size="small" tone="quiet" disabled={busy || !canRedo} onClick={redo}>
        Redo
      </Button>
    </>
  )
}
