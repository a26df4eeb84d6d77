import {
  AssistantHelp,
  IconButton,
  Notice,
  Section,
  SelectField,
  TextAreaField,
} from '../../kit/ui/index.ts'
import type { ImagePurpose } from './buildImageStyleInstructions.ts'
import type { ImageGuidance } from './guidance.ts'
import { ImageStyleHelper } from './ImageStyleHelper.tsx'
import { InspirationImages } from './InspirationImages.tsx'
import { brandOf, chooseBrand, type BrandChoice, type ImageOptions } from './options.ts'
import { ARTICLE_WORDS, type ImageWords } from './words.ts'
import './images.css'

interface ImageOptionsEditorProps {
  value: ImageOptions
  /** Gets all options, the changed ones among them. */
  onChange: (options: ImageOptions) => void
  guidance: ImageGuidance | null
  onRefresh: () => unknown
  refreshing?: boolean
  /** Why the guidance couldn't be read. */
  error?: string | null
  disabled?: boolean
  /** A file is being fetched. */
  onBusyChange?: (busy: boolean) => void
  purpose?: ImagePurpose
  words?: ImageWords
  /** The most letters of the instructions. */
  maxInstructions?: number
  /** The most inspiration images. Where more than three are kept, each says when it counts. */
  maxReferences?: number
  referencesEnabled?: boolean
}

/** How generated pictures are to look: brand kit, instructions and inspiration images. */
export function ImageOptionsEditor(props: ImageOptionsEditorProps) {
  const { value, onChange, guidance, disabled = false, purpose = 'post' } = props
  const { words = ARTICLE_WORDS, maxInstructions = 1800 } = props
  const { maxReferences = 3, referencesEnabled = true, onBusyChange } = props
  const change = (part: Partial<ImageOptions>) => onChange({ ...value, ...part })
  const error = props.error || guidance?.error
  return (
    <div className="qv-image-options">
      <SelectField<BrandChoice>
        label={words.brand}
        beside={
          <>
            <AssistantHelp title={words.brand}>{words.brandHelp}</AssistantHelp>
            <IconButton
              icon="refresh"
              label="Refresh Brand Kits"
              disabled={disabled}
              busy={props.refreshing}
              onClick={props.onRefresh}
            />
          </>
        }
        value={brandOf(value)}
        options={brandOptions(value, guidance, words)}
        disabled={disabled}
        onChange={(choice) => change(chooseBrand(choice))}
      />
      {guidance?.brands.length === 0 && words.noBrands && (
        <p className="qv-image-note">{words.noBrands}</p>
      )}
      <TextAreaField
        label="Image instructions (optional)"
        beside={words.instructionsHelp && <InstructionsHelp {...words.instructionsHelp} />}
        maxLength={maxInstructions}
        placeholder={words.instructions}
        value={value.image_style}
        disabled={disabled}
        onChange={(image_style) => change({ image_style })}
      />
      <ImageStyleHelper
        purpose={purpose}
        disabled={disabled}
        onApply={(image_style) => change({ image_style })}
      />
      {referencesEnabled && (
        <InspirationImages
          options={value}
          change={change}
          most={maxReferences}
          words={words}
          disabled={disabled}
          onBusyChange={onBusyChange}
        />
      )}
      {error && <Notice tone="error">{error}</Notice>}
    </div>
  )
}

const InstructionsHelp = ({ text, examples }: NonNullable<ImageWords['instructionsHelp']>) => (
  <AssistantHelp title="Image instructions">
    <p>{text}</p>
    <Section title="Example image guidance">
      <ul>
        {examples.map((example) => (
          <li key={example}>{example}</li>
        ))}
      </ul>
    </Section>
  </AssistantHelp>
)

function brandOptions(value: ImageOptions, guidance: ImageGuidance | null, words: ImageWords) {
  const { brands = [], auto_brand_id: matching = null } = guidance ?? {}
  const nameOf = (id: number) => brands.find((brand) => brand.id === id)?.name
  const chosen = brandOf(value)
  return [
    {
      value: 'auto' as const,
      label: matching
        ? words.matchingBrand(nameOf(matching) ?? 'company brand')
        : words.noMatchingBrand,
    },
    // Else it would look as if another one was chosen.
    ...(typeof chosen === 'number' && !nameOf(chosen)
      ? [{ value: chosen, label: words.missingBrand, disabled: true }]
      : []),
    ...brands.map(({ id, name }) => ({ value: id, label: words.brandName(name) })),
    { value: 'none' as const, label: 'Without a Brand Kit' },
  ]
}
