import { Button, Notice, PanelTabs, TextField, Toolbar } from '../../kit/ui/index.ts'
import { useItemSaveHandler } from '../items/useItemSaveHandler.ts'
import { SaveButton } from '../kit/SaveButton.tsx'
import { useStudio } from '../panel/useStudio.ts'
import { STAGES, type Stage } from './createPrototypeEditor.ts'
import { newCadDocument } from './prototype.ts'
import type { PrototypeImport } from './usePrototypeImport.ts'
import { PrototypeDesignStage } from './stages/PrototypeDesignStage.tsx'
import { PrototypeModelStage } from './stages/PrototypeModelStage.tsx'
import { PrototypePrinterStage } from './stages/PrototypePrinterStage.tsx'
import { PrototypeReferencesStage } from './stages/PrototypeReferencesStage.tsx'
import { use3dModelJobs } from './use3dModelJobs.ts'
import {
  usePrototypeSession,
  usePrototypeDraft,
  usePrototypeActions,
  usePrototypeSaveState,
} from './usePrototype.ts'
import { SavedModelDownloads } from './versions/SavedModelDownloads.tsx'
import { PrototypeVersionsList } from './versions/PrototypeVersionsList.tsx'

/**
 * Editor for the open 3D prototype, with a tab for each stage, such as "Design" or "Create STL".
 */
export function PrototypeWorkspace({ imports }: { imports: PrototypeImport }) {
  const { showStage } = usePrototypeActions()
  const { saved, dirty, isDraftStored } = usePrototypeSaveState((state) => ({
    saved: state.saved,
    dirty: state.dirty,
    isDraftStored: state.isDraftStored,
  }))
  const isOpening = usePrototypeSession((session) => session.isOpening)
  const { stages, stage } = useStages()
  // Call this here and not in a single stage, so that a finished model is loaded no matter which
  // stage is open.
  const modelJobs = use3dModelJobs()
  return (
    // This element is focused when the user opens a prototype from the list. Screen readers then
    // announce its name.
    <section className="qv-print" aria-label={saved?.name ?? 'New idea'}>
      <PrototypeEditorBar />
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
          meshFileId={saved.data.mesh_file_id}
          onShowVersions={() => showStage('Versions')}
        />
      )}
      {dirty && <UnsavedPrototypeNotice />}
      <PanelTabs
        label="3D workflow"
        value={stage}
        onChange={showStage}
        options={stages.map((value) => ({ value, label: STAGES[value] }))}
      />
      {stage === 'Versions' ? (
        <PrototypeVersionsStage />
      ) : (
        // When a button in one stage opens another stage, the focus moves to this element, so that
        // screen readers announce the name of the new stage.
        <div key={stage} role="group" aria-label={STAGES[stage]} inert={isOpening}>
          {stage === 'Design' && <PrototypeDesignStage />}
          {stage === 'References & mockups' && <PrototypeReferencesStage />}
          {stage === 'Create STL' && (
            <PrototypeModelStage imports={imports} modelJobs={modelJobs} />
          )}
          {stage === 'Printer preferences' && <PrototypePrinterStage />}
        </div>
      )}
    </section>
  )
}

/** Returns the selected stage, and those that have a tab. "Versions" requires a saved prototype. */
function useStages() {
  const isSaved = usePrototypeSaveState(({ saved }) => saved !== null)
  const selectedStage = usePrototypeSession((session) => session.stage)
  const allStages = Object.keys(STAGES) as Stage[]
  const stages = allStages.filter((each) => each !== 'Versions' || isSaved)
  return { stages, stage: stages.includes(selectedStage) ? selectedStage : 'Design' }
}

function PrototypeVersionsStage() {
  const { toast } = useStudio()
  const { runExclusive, restoreVersion, confirmDiscard } = usePrototypeActions()
  const saved = usePrototypeSaveState((state) => state.saved)
  if (!saved) return null
  return (
    <PrototypeVersionsList
      key={`versions ${saved.id} ${saved.revision}`}
      prototypeId={saved.id}
      onRestore={(revision, data) => {
        if (!confirmDiscard()) return
        void runExclusive(async () => {
          await restoreVersion(saved.id, data)
          toast(
            `Version ${revision} loaded as a draft. Save to create a new version; existing history is kept.`,
          )
        })
      }}
    />
  )
}

function PrototypeEditorBar() {
  const { busy } = useStudio()
  const { runExclusive, itemEditor, showStage, start, close, confirmDiscard } =
    usePrototypeActions()
  const { saved, dirty } = usePrototypeSaveState((state) => ({
    saved: state.saved,
    dirty: state.dirty,
  }))
  const { stage } = useStages()
  const save = useItemSaveHandler(
    '3D & Print',
    itemEditor,
    runExclusive,
    'Prototype and design brief saved.',
  )
  return (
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
        <PrototypeUndoRedoButtons />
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
  )
}

function UnsavedPrototypeNotice() {
  const { busy, toast } = useStudio()
  const { runExclusive, open, confirmDiscard } = usePrototypeActions()
  const savedId = usePrototypeSaveState(({ saved }) => saved?.id)
  const discardDraftAndReloadPrototype = () => {
    if (!savedId || !confirmDiscard()) return
    void runExclusive(async () => {
      await open(savedId)
      toast('Loaded the latest saved version. Your local draft was discarded.')
    })
  }
  return (
    <Toolbar>
      <small>You have unsaved changes. Create model saves them before starting.</small>
      {savedId && (
        <Button size="small" tone="quiet" disabled={busy} onClick={discardDraftAndReloadPrototype}>
          Discard draft / reload
        </Button>
      )}
    </Toolbar>
  )
}

function PrototypeTitleField() {
  const { change } = usePrototypeActions()
  const title = usePrototypeDraft((prototype) => prototype.title)
  const isOpening = usePrototypeSession((session) => session.isOpening)
  return (
    <TextField
      label="Prototype title"
      hideLabel
      maxLength={190}
      value={title}
      readOnly={isOpening}
      onChange={(title) => change((prototype) => ({ ...prototype, title }), { undoStep: 'title' })}
    />
  )
}

function PrototypeUndoRedoButtons() {
  const { busy } = useStudio()
  const { undo, redo } = usePrototypeActions()
  const canUndo = usePrototypeSession((session) => session.canUndo)
  const canRedo = usePrototypeSession((session) => session.canRedo)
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
