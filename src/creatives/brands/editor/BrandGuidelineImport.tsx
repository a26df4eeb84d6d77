/*
 * Sends a file with brand guidelines to the server and opens the resulting kit as a new, unsaved
 * draft. Uploading a file and picking one from the library both lead to `createKitFromFile`, after
 * the user has agreed to give up the open kit. The import is slow and the user may go on editing
 * meanwhile, so the draft is remembered at that confirmation and compared when the answer arrives.
 * The answer is checked and reshaped before it reaches the editor.
 */
import { useRef, useState } from 'react'
import { FileLibraryPicker, FileUploadButton } from '../../../files/index.ts'
import { Button, HintText, Toolbar } from '../../../kit/ui/index.ts'
import {
  toObjectOrEmpty,
  isObjectWithFields,
  toArrayOrEmpty,
  toTextOrEmpty,
} from '../../../lib/read.ts'
import { writeOnce } from '../../writes.ts'
import { emptyBrandLibrary, type BrandAsset, type BrandKit } from '../../document/brand.ts'
import { readBrandKit } from '../../document/readBrandKit.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { useBrandKitActions } from '../brandKitEditor.ts'

/** Lets the user choose a file with brand guidelines, from which the AI creates a new brand kit. */
export function BrandGuidelineImport() {
  const { busy, model, toast, setTabStatus } = useStudio()
  const { getDraft, runExclusive, confirmDiscard, startNewKit } = useBrandKitActions()
  const [isChoosing, setChoosing] = useState(false)
  /** The open kit when the user agreed to replace it. */
  const kitAtConfirmation = useRef<BrandKit | null>(null)
  // Remembers the draft before asking, whatever the answer is. Both ways of choosing a file must
  // call this before `createKitFromFile`, which compares against the remembered draft.
  const confirmReplacingOpenKit = () => {
    kitAtConfirmation.current = getDraft()
    return confirmDiscard()
  }
  // Rejects if the request fails, and the open kit then stays untouched. The caller is responsible
  // for showing the error and the busy state.
  const createKitFromFile = async (fileId: number) => {
    const kitRequest = requestKitFromGuidelines(fileId, model)
    toast('Reading your guidelines. This may take a few minutes.', 'info', kitRequest)
    // The draft may be replaced during this wait. The comparison that follows is by reference, so
    // it relies on an edit producing a new draft object. If the draft is the same one, the user
    // isn't asked a second time.
    const { kit, message } = await kitRequest
    // Ask again if the open kit has changed during the import.
    if (getDraft() !== kitAtConfirmation.current && !confirmDiscard()) return
    // Reached if the draft is unchanged or the user agreed again. Otherwise the imported kit is
    // discarded, together with its message.
    startNewKit(kit)
    toast(message, 'success', Infinity)
  }
  // The library picker doesn't track the import as the upload button does, so this path needs
  // `runExclusive`. The picker closes first, even if the user then declines to replace the kit.
  const createKitFromLibraryFile = (fileId: number) => {
    setChoosing(false)
    if (confirmReplacingOpenKit()) void runExclusive(() => createKitFromFile(fileId))
  }
  return (
    <div className="qv-brand-import">
      <Toolbar>
        <FileUploadButton
          label="Upload guidelines & create draft"
          tone="secondary"
          allowedExtensions={['pdf', 'doc', 'docx', 'txt']}
          disabled={busy}
          beforeSelect={confirmReplacingOpenKit}
          // The button shows errors and reports when it is busy, so this needs no `runExclusive`.
          onBusyChange={(isBusy) => setTabStatus('Brand kits', { busy: isBusy })}
          onUploaded={([file]) => file && createKitFromFile(file.id)}
        />
        <Button size="small" icon="folder" disabled={busy} onClick={() => setChoosing(true)}>
          Use guidelines from Files
        </Button>
      </Toolbar>
      <HintText>
        Importing creates a new draft using the model selected in the chat. Review it before you
        save.
      </HintText>
      <FileLibraryPicker
        isOpen={isChoosing}
        title="Choose brand guidelines"
        initialView="grid"
        onSelect={({ id }) => createKitFromLibraryFile(id)}
        onClose={() => setChoosing(false)}
      />
    </div>
  )
}

/** Lets the AI create a brand kit from a file with guidelines. The kit isn't saved yet. */
async function requestKitFromGuidelines(file_id: number, selected_model: string) {
  return writeOnce.create({
    path: 'brand-import',
    takesLong: true,
    body: { file_id, selected_model },
    // Treats the answer as unknown data, where each part may be missing or have the wrong type.
    read(answer) {
      const { brand, message, coverage } = toObjectOrEmpty(answer)
      // Without a usable brand there is nothing to open, so this fails with the server's own
      // message, or with a general one if that is empty.
      if (!isObjectWithFields(brand))
        throw new Error(
          toTextOrEmpty(message) || 'The guidelines could not be read. Please try again.',
        )
      // A missing `coverage` or `limitations` gives an empty list, so an import without
      // limitations needs no special case.
      const limitations = toArrayOrEmpty(toObjectOrEmpty(coverage)['limitations']).map(
        toTextOrEmpty,
      )
      // The order matters: `library` comes after the spread and replaces whatever library the
      // answer contained. The new kit starts with one asset, the guidelines file itself, so the
      // source stays attached to it.
      const kit: BrandKit = {
        ...readBrandKit(brand),
        library: { ...emptyBrandLibrary(), assets: [{ ...SOURCE_ASSET, file_id }] },
      }
      // Empty parts are dropped before joining, to avoid stray spaces: "Done." with the
      // limitations "No fonts found." and "" becomes "Done. No fonts found."
      return { kit, message: [toTextOrEmpty(message), ...limitations].filter(Boolean).join(' ') }
    },
  })
}

/**
 * Template without a `file_id`. Each import copies it and adds its own file, so the constant is
 * never changed.
 */
const SOURCE_ASSET: BrandAsset = {
  title: 'Source brand guidelines',
  category: 'collateral',
  role: 'other',
  notes: 'Source style guide. Review extracted suggestions before using them.',
}
