import { Button, FieldGrid, HelpTrigger, Section, TextField } from '../../../kit/ui/index.ts'
import { CreativeFontPicker } from '../../kit/CreativeFontPicker.tsx'
import { useFontCatalog } from '../../kit/useFontCatalog.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { useBrands, useKit } from '../useKit.ts'
import { changeText } from './library.ts'
import { TextFields } from './TextFields.tsx'

interface TypographySectionProps {
  onUploadFont: () => void
}

/** The fonts of the brand, and the fonts that designs use for them. */
export function TypographySection({ onUploadFont }: TypographySectionProps) {
  return (
    <Section title="Typography & hierarchy">
      <div>
        <HelpTrigger icon="info" words="Learn more" title="Brand fonts">
          <p>
            Enter the exact name of your brand font, even if it isn’t installed here. Designs use
            the font next to it.
          </p>
          <p>
            To use a font that’s missing, upload a licensed static TTF. Entering its name doesn’t
            install it. Lettering in generated images may only come close.
          </p>
        </HelpTrigger>
      </div>
      <FontFields of="heading" onUploadFont={onUploadFont} />
      <FontFields of="body" onUploadFont={onUploadFont} />
      <TextFields group="typography" />
    </Section>
  )
}

const WORDS = {
  heading: { reference: 'Headline brand font (optional)', used: 'Headline font used in designs' },
  body: { reference: 'Body brand font (optional)', used: 'Body font used in designs' },
}

function FontFields({ of, onUploadFont }: TypographySectionProps & { of: 'heading' | 'body' }) {
  const { busy } = useStudio()
  const { editor } = useBrands()
  const catalog = useFontCatalog()
  const { reference, font } = useKit((kit) => ({
    reference: kit.library?.typography?.[`${of}_reference`] ?? '',
    font: kit[`${of}_font`],
  }))
  const wanted = reference.trim().toLowerCase()
  const isThere = catalog.some(({ family }) => family.toLowerCase() === wanted)
  const availability = isThere
    ? 'Available in the design font selector'
    : 'Reference only · font not installed'
  return (
    <FieldGrid columns={2}>
      <div>
        <TextField
          label={WORDS[of].reference}
          maxLength={200}
          placeholder="Exact font name, e.g. Neonoir"
          help={wanted && availability}
          value={reference}
          onChange={(typed) =>
            editor.change((kit) => changeText(kit, 'typography', `${of}_reference`, typed))
          }
        />
        <Button tone="quiet" size="small" disabled={busy} onClick={onUploadFont}>
          Upload a licensed font
        </Button>
      </div>
      <CreativeFontPicker
        label={WORDS[of].used}
        value={font}
        catalog={catalog}
        onChange={(family) => editor.change({ [`${of}_font`]: family })}
      />
    </FieldGrid>
  )
}
