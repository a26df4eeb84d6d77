import { useStableCallback } from '../../kit/data/index.ts'
import { HelpTrigger, Notice, Section, TextAreaField } from '../../kit/ui/index.ts'
import { BrandField } from './BrandField.tsx'
import type { ImagePurpose } from './buildImageStyleInstructions.ts'
import type { ImageGuidance } from './guidance.ts'
import { ImageStyleHelper } from './ImageStyleHelper.tsx'
import { InspirationImages } from './InspirationImages.tsx'
import { getBrandKitChoice, type ImageOptions } from './options.ts'
import { ARTICLE_WORDS, type ImageWords } from './words.ts'
import './images.css'

interface ImageOptionsEditorProps {
  value: ImageOptions
  /** Receives all options, including unchanged ones. */
  onChange: (options: ImageOptions) => void
  guidance: ImageGuidance | null
  onRefresh: () => unknown
  refreshing?: boolean
  /** Error message if the brand kits and default options couldn't be loaded. */
  error?: string | null
  disabled?: boolean
  /** Called with true while a file is being downloaded. */
  onBusyChange?: (busy: boolean) => void
  purpose?: ImagePurpose
  texts?: ImageWords
  /** Maximum length of the instructions, in characters. */
  maxInstructions?: number
  /**
   * Maximum number of inspiration images. If it is higher than three, the user can set for which
   * content each image is used.
   */
  maxReferences?: number
  referencesEnabled?: boolean
}

/** Fields for the look of generated images: brand kit, instructions and inspiration images. */
export function ImageOptionsEditor(props: ImageOptionsEditorProps) {
  const {
    value,
    onChange,
    guidance,
    onRefresh,
    refreshing = false,
    error: loadError,
    disabled = false,
    onBusyChange,
    purpose = 'post',
    texts = ARTICLE_WORDS,
    maxInstructions = 1800,
    maxReferences = 3,
    referencesEnabled = true,
  } = props
  // The fields are memoized, so pass them functions that stay the same.
  const changeOptions = useStableCallback((part: Partial<ImageOptions>) =>
    onChange({ ...value, ...part }),
  )
  const changeInstructions = useStableCallback((image_style: string) =>
    changeOptions({ image_style }),
  )
  const refreshGuidance = useStableCallback(() => onRefresh())
  const reportBusy = useStableCallback((busy: boolean) => onBusyChange?.(busy))
  const error = loadError || guidance?.error
  return (
    <div className="qv-image-options">
      <BrandField
        value={getBrandKitChoice(value)}
        guidance={guidance}
        texts={texts}
        disabled={disabled}
        refreshing={refreshing}
        onRefresh={refreshGuidance}
        change={changeOptions}
      />
      <TextAreaField
        label={texts.instructions}
        beside={texts.instructionsHelp && <InstructionsHelp {...texts.instructionsHelp} />}
        maxLength={maxInstructions}
        placeholder={texts.instructionsExample}
        value={value.image_style}
        disabled={disabled}
        onChange={changeInstructions}
      />
      <ImageStyleHelper purpose={purpose} disabled={disabled} onApply={changeInstructions} />
      {referencesEnabled && (
        <InspirationImages
          ids={value.image_reference_ids}
          rules={value.image_reference_rules}
          change={changeOptions}
          maxReferences={maxReferences}
          texts={texts}
          disabled={disabled}
          onBusyChange={reportBusy}
        />
      )}
      {error && <Notice tone="error">{error}</Notice>}
    </div>
  )
}

const InstructionsHelp = ({ text, examples }: NonNullable<ImageWords['instructionsHelp']>) => (
  <HelpTrigger variant="assistant-help" title="Image instructions">
    <p>{text}</p>
    <Section title="Example image guidance">
      <ul>
        {examples.map((example) => (
          <li key={example}>{example}</li>
        ))}
      </ul>
    </Section>
  </HelpTrigger>
)
