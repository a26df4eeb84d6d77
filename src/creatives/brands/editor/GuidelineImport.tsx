import { useRef, useState } from 'react'
import { FileLibraryPicker, FileUploadButton } from '../../../files/index.ts'
import { Button, Hint, Toolbar } from '../../../kit/ui/index.ts'
import { fieldsOf, isFields, listOf, textOf } from '../../../lib/read.ts'
import { writeOnce } from '../../writes.ts'
import { emptyBrandLibrary, type BrandAsset, type BrandKit } from '../../document/brand.ts'
import { readBrandKit } from '../../document/readBrandKit.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { useBrands } from '../useKit.ts'

/** Creates a new kit from a style guide. */
export function GuidelineImport() {
  const { busy, model, toast, report } = useStudio()
  const { draftNow, run, confirmDiscard, start } = useBrands()
  const [isChoosing, choose] = useState(false)
  const given = useRef<BrandKit | null>(null)
  const confirmReplace = () => {
    given.current = draftNow()
    return confirmDiscard()
  }
  const read = async (file: number) => {
    const reading = importGuidelines(file, model)
    toast('Reading your guidelines. This may take a few minutes.', 'info', reading)
    const { kit, says } = await reading
    // The user agreed to discard the kit as it was before the import. Ask again if it has changed
    // since.
    if (draftNow() !== given.current && !confirmDiscard()) return
    start(kit)
    toast(says, 'success', Infinity)
  }
  const take = (file: number) => {
    choose(false)
    if (confirmReplace()) void run(() => read(file))
  }
  return (
    <div className="qv-brand-import">
      <Toolbar>
        <FileUploadButton
          label="Upload guidelines & create draft"
          tone="secondary"
          allowedExtensions={['pdf', 'doc', 'docx', 'txt']}
          disabled={busy}
          beforeSelect={confirmReplace}
          onBusyChange={(isBusy) => report('Brand kits', { busy: isBusy })}
          onUploaded={([file]) => file && read(file.id)}
        />
        <Button size="small" icon="folder" disabled={busy} onClick={() => choose(true)}>
          Use guidelines from Files
        </Button>
      </Toolbar>
      <Hint>
        The import uses the model selected in the chat and starts a new draft. Review it before you
        save.
      </Hint>
      <FileLibraryPicker
        isOpen={isChoosing}
        title="Choose brand guidelines"
        initialView="grid"
        onSelect={({ id }) => take(id)}
        onClose={() => choose(false)}
      />
    </div>
  )
}

async function importGuidelines(file_id: number, selected_model: string) {
  return writeOnce.add({
    path: 'brand-import',
    takesLong: true,
    body: { file_id, selected_model },
    read(answer) {
      const { brand, message, coverage } = fieldsOf(answer)
      if (!isFields(brand))
        throw new Error(textOf(message) || 'The guidelines could not be read. Please try again.')
      const limitations = listOf(fieldsOf(coverage)['limitations']).map(textOf)
      const kit: BrandKit = {
        ...readBrandKit(brand),
        library: { ...emptyBrandLibrary(), assets: [{ ...SOURCE, file_id }] },
      }
      return { kit, says: [textOf(message), ...limitations].filter(Boolean).join(' ') }
    },
  })
}

const SOURCE: BrandAsset = {
  title: 'Source brand guidelines',
  category: 'collateral',
  role: 'other',
  notes: 'Source style guide. Review extracted suggestions before using them.',
}
