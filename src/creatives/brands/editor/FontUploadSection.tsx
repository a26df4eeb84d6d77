import { useState } from 'react'
import { emitResourceChanged } from '../../../kit/context/index.ts'
import { CheckboxField, SelectFilesButton, HintText, Section } from '../../../kit/ui/index.ts'
import { blobToBase64 } from '../../../lib/blobToBase64.ts'
import { writeOnce } from '../../writes.ts'
import { useCreativeWorkspace } from '../../items/useCreativeWorkspace.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { useBrandKitActions } from '../brandKitEditor.ts'

const MAX_BYTES = 2 * 1024 * 1024

/** Uploads a font, which then appears in the font selectors. */
export function FontUploadSection({ openSignal }: { openSignal: number }) {
  const { busy, toast } = useStudio()
  const { runExclusive } = useBrandKitActions()
  const workspace = useCreativeWorkspace()
  const [isLicensed, setLicensed] = useState(false)
  const uploadFont = ([file]: File[]) =>
    runExclusive(async () => {
      if (!file || file.size > MAX_BYTES || !/\.ttf$/i.test(file.name))
        throw new Error('Choose a static TTF font up to 2 MB.')
      const base64 = await blobToBase64(file)
      const uploading = writeOnce.create({
        path: 'uploaded-fonts',
        takesLong: true,
        body: { bytes: base64, license_confirmed: true },
        read: (answer) => answer,
      })
      toast('Uploading your font…', 'info', uploading)
      await uploading
      emitResourceChanged(['creatives'])
      // The automatic refresh waits while the kit has unsaved changes, so reload the fonts
      // explicitly.
      await workspace.reload()
      toast('Font uploaded. Choose it from the font selector.')
    })
  return (
    <Section title="Upload a licensed font" openSignal={openSignal}>
      <HintText>
        Static TrueType (.ttf), up to 2 MB per face. Upload regular, bold and italic files
        separately. Fonts stay private to your workspace and can be embedded in exports.
      </HintText>
      <CheckboxField
        label="My license allows editable embedding and redistribution with my designs."
        value={isLicensed}
        onChange={setLicensed}
      />
      <div>
        <SelectFilesButton
          size="small"
          accept=".ttf"
          disabled={busy || !isLicensed}
          onFiles={(files) => void uploadFont(files)}
        >
          Upload licensed font
        </SelectFilesButton>
      </div>
    </Section>
  )
}
