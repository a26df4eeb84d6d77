import {
  Button,
  FieldGrid,
  HelpTrigger,
  Section,
  TextField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { CreativeFontPicker } from '../../kit/CreativeFontPicker.tsx'
import { useFontCatalog } from '../../kit/useFontCatalog.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { useBrandKitActions, useKitDraft } from '../brandKitEditor.ts'
import { changeBrandText } from './brandKitChanges.ts'
import { TextFields } from './TextFields.tsx'

interface TypographySectionProps {
  onUploadFont: () => void
}

/**
 * Fields for the names of the brand's own fonts, which may not be installed, and for the installed
 * fonts that designs use instead.
 */
export function TypographySection({ onUploadFont }: TypographySectionProps) {
  return (
    <Section title="Typography & hierarchy">
      <Toolbar>
        <HelpTrigger icon="info" buttonText="Learn more" title="Brand fonts">
          <p>
            Enter the exact name of your brand font, even if it isn’t installed here. Designs will
            use the substitute font shown beside it.
          </p>
          <p>
            To use a missing font, upload a licensed static TTF. Entering its name won’t install it.
            Lettering in generated images may not match exactly.
          </p>
        </HelpTrigger>
      </Toolbar>
      <BrandFontFields textRole="heading" onUploadFont={onUploadFont} />
      <BrandFontFields textRole="body" onUploadFont={onUploadFont} />
      <TextFields group="typography" />
    </Section>
  )
}

const FIELD_LABELS = {
  heading: {
    brandFont: 'Headline brand font (optional)',
    designFont: 'Headline font used in designs',
  },
  body: { brandFont: 'Body brand font (optional)', designFont: 'Body font used in designs' },
}

function BrandFontFields({
  textRole,
  onUploadFont,
}: TypographySectionProps & { textRole: 'heading' | 'body' }) {
  const { busy } = useStudio()
  const { editor } = useBrandKitActions()
  const catalog = useFontCatalog()
  const { brandFontName, designFont } = useKitDraft((kit) => ({
    brandFontName: kit.library?.typography?.[`${textRole}_reference`] ?? '',
    designFont: kit[`${textRole}_font`],
  }))
  const normalizedName = brandFontName.trim().toLowerCase()
  const isInstalled = catalog.some(({ family }) => family.toLowerCase() === normalizedName)
  const availabilityText = isInstalled
    ? 'Available in the design font selector'
    : 'Reference only · font not installed'
  return (
    <FieldGrid columns={2}>
      <div className="qv-brand-font">
        <TextField
          label={FIELD_LABELS[textRole].brandFont}
          maxLength={200}
          placeholder="Exact font name, e.g. Neonoir"
          help={normalizedName && availabilityText}
          value={brandFontName}
          onChange={(newName) =>
            editor.change((kit) =>
              changeBrandText(kit, 'typography', `${textRole}_reference`, newName),
            )
          }
        />
        <Button tone="quiet" size="small" disabled={busy} onClick={onUploadFont}>
          Upload a licensed font
        </Button>
      </div>
      <CreativeFontPicker
        label={FIELD_LABELS[textRole].designFont}
        value={designFont}
        catalog={catalog}
        onChange={(family) => editor.change({ [`${textRole}_font`]: family })}
      />
    </FieldGrid>
  )
}
