import { useEffect, useRef, useState } from 'react'
import { FileLibraryPicker } from '../../files/index.ts'
import {
  Button,
  confirmAction,
  DialogFooter,
  ModalDialog,
  SelectField,
} from '../../kit/ui/index.ts'
import { useRefreshItemWhenShownOrChanged } from '../items/useRefreshItemWhenShownOrChanged.ts'
import { useNewestEditorInstance } from '../items/useNewestEditorInstance.ts'
import type { TabProps } from '../panel/defineTab.ts'
import { useStudio } from '../panel/useStudio.ts'
import { useExclusiveTabAction } from '../panel/useExclusiveTabAction.ts'
import {
  importPrototypeFromStoredFile,
  importPrototypeFromDevice,
  type ImportResult,
  type ModelChoice,
} from './actions.ts'
import { create3dPrintEditor } from './create3dPrintEditor.ts'
import { PrintPrototypeEditor } from './PrintPrototypeEditor.tsx'
import { SharePrototypeWithAssistant } from './SharePrototypeWithAssistant.tsx'
import { PrototypeLibrary } from './PrototypeLibrary.tsx'
import type { Prototype } from './prototype.ts'
import { PrintEditorContext, usePrototypeSaveState } from './usePrintEditor.ts'
import './print3d.css'

/** The tab for creating objects for 3D printing, from an idea or a picture to the model. */
export default function PrintStudio({ isShown }: TabProps) {
  const { scope, toast } = useStudio()
  const run = useExclusiveTabAction('3D & Print')
  const [printEditor] = useState(() => create3dPrintEditor(scope))
  const getNewestPrintEditor = useNewestEditorInstance(`cad ${scope}`, printEditor)
  const [isPicking, setPicking] = useState(false)
  const [choice, setChoice] = useState<ModelChoice | null>(null)
  useEffect(() => {
    if (printEditor.recover())
      toast('Recovered your prototype draft. Save or discard it before export.')
  }, [printEditor, toast])
  useRefreshItemWhenShownOrChanged(printEditor.itemEditor, isShown)

  const confirmDiscard = () =>
    !getNewestPrintEditor().itemEditor.store.getState().dirty ||
    confirmAction('Discard unsaved prototype changes?')
  const getPrototypeDraft = () => getNewestPrintEditor().itemEditor.store.getState().draft
  /** The prototype that was open when the user agreed to replace it with an import. */
  const confirmedDraft = useRef<Prototype | null>(null)
  const confirmReplacePrototype = () => {
    confirmedDraft.current = getPrototypeDraft()
    return confirmDiscard()
  }
  const importPrototype = (loadFile: () => Promise<ImportResult>) =>
    void run(async () => {
      const importPromise = loadFile()
      // Don't show a toast if the user has just chosen one of several models in a dialog, because
      // its button already shows the progress.
      if (!choice) toast('Reading your file. This may take a few minutes.', 'info', importPromise)
      const imported = await importPromise
      if ('models' in imported) {
        setChoice(imported)
        return
      }
      setChoice(null)
      // Before the import, the user agreed to discard the open prototype. Ask again if the
      // prototype has changed since then.
      if (getPrototypeDraft() !== confirmedDraft.current && !confirmDiscard()) return
      getNewestPrintEditor().start(imported.prototype, imported.isModel ? 'Create STL' : 'Design')
      toast(
        imported.isModel
          ? 'Model imported as a draft. Confirm its coordinate units, then save.'
          : 'Imported as a new private draft. Company, project and attachment links were cleared.',
      )
    })
  const imports = {
    confirmReplace: confirmReplacePrototype,
    upload: ([file]: readonly File[]) =>
      file && importPrototype(() => importPrototypeFromDevice(file)),
    pick() {
      if (confirmReplacePrototype()) setPicking(true)
    },
  }
  return (
    <PrintEditorContext value={{ ...printEditor, run, confirmDiscard }}>
      {isShown && (
        <section className="qv-print" aria-label="3D and print workspace">
          <PrototypeEditorOrLibrary imports={imports} />
          <SharePrototypeWithAssistant />
        </section>
      )}
      <UnsavedPrintChangesReporter />
      <FileLibraryPicker
        isOpen={isPicking}
        title="Choose an STL, ZIP, or Quorvin prototype backup"
        onClose={() => setPicking(false)}
        onSelect={({ id }) => {
          setPicking(false)
          importPrototype(() => importPrototypeFromStoredFile(id))
        }}
      />
      {choice && (
        <ChooseModelFromZipDialog
          choice={choice}
          onClose={() => setChoice(null)}
          onImport={(entry) =>
            importPrototype(() => importPrototypeFromStoredFile(choice.file, entry))
          }
        />
      )}
    </PrintEditorContext>
  )
}

export interface ImportActions {
  /** Asks whether to discard unsaved changes, because an import replaces the open prototype. */
  confirmReplace: () => boolean
  upload: (files: readonly File[]) => void
  pick: () => void
}

function PrototypeEditorOrLibrary({ imports }: { imports: ImportActions }) {
  const isOpen = usePrototypeSaveState(({ draft }) => draft !== null)
  return isOpen ? (
    <PrintPrototypeEditor imports={imports} />
  ) : (
    <PrototypeLibrary imports={imports} />
  )
}

/**
 * Tells the Creatives panel whether the open prototype has unsaved changes. This is a separate
 * component, so that typing doesn't re-render the whole tab.
 */
function UnsavedPrintChangesReporter() {
  const { setTabStatus } = useStudio()
  const unsaved = usePrototypeSaveState(({ dirty }) => dirty)
  useEffect(() => setTabStatus('3D & Print', { unsaved }), [setTabStatus, unsaved])
  return null
}

interface ZipModelDialogProps {
  choice: ModelChoice
  onClose: () => void
  onImport: (entry: string) => void
}

function ChooseModelFromZipDialog({ choice, onClose, onImport }: ZipModelDialogProps) {
  const { busy } = useStudio()
  const [entry, setEntry] = useState(choice.models[0]?.entry ?? '')
  return (
    <ModalDialog size="small" title="Choose a model from this ZIP" busy={busy} onClose={onClose}>
      <SelectField
        label="Model"
        value={entry}
        onChange={setEntry}
        options={choice.models.map((model) => ({
          value: model.entry,
          label: `${model.entry} · ${(model.size / 1024 ** 2).toFixed(2)} MB`,
        }))}
      />
      <DialogFooter>
        <Button disabled={busy} onClick={onClose}>
          Cancel
        </Button>
        <Button tone="primary" busy={busy} disabled={!entry} onClick={() => onImport(entry)}>
          Import selected model
        </Button>
      </DialogFooter>
    </ModalDialog>
  )
}
