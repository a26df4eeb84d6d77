/*
 * Renders a collapsible form whose choices become a paragraph of image instructions that the user
 * can edit before handing it to the parent. The choices live in `style` and the shown text in
 * `suggestion`, while the text that the current choices would give is built again on each render.
 * Comparing the shown text with the built one tells whether the user has typed into it, and this
 * decides whether changing a choice may discard it. The parent gets nothing until the user presses
 * the button that calls `onApply`.
 */
import { memo, useState } from 'react'
import { useUnsavedWorkTracker } from '../../kit/data/index.ts'
import {
  Button,
  FieldGrid,
  HelpTrigger,
  SelectField,
  TextAreaField,
  TextField,
  Toolbar,
} from '../../kit/ui/index.ts'
import {
  buildImageStyleInstructions,
  type ImagePurpose,
  type ImageStyle,
} from './buildImageStyleInstructions.ts'
import './images.css'

interface ImageStyleHelperProps {
  /** Receives the finished instructions, which replace the current ones. */
  onApply: (instructions: string) => void
  disabled?: boolean
  purpose?: ImagePurpose
}

const TITLE = 'Help me describe my images'
/**
 * Applies to the suggestion, not to the field it ends up in. `ImageOptionsEditor` allows 1800
 * characters there by default, so an accepted suggestion fits.
 */
const MAX_LENGTH = 1000

/**
 * The unsaved-work check compares `style` with this very object, so the state has to start with it
 * and not with a copy. `look` has to be one of `LOOKS`; its type is a plain string, so the
 * compiler won't notice a mismatch.
 */
const INITIAL_STYLE: ImageStyle = {
  look: 'Natural-looking photos',
  feeling: 'Warm lighting, welcoming atmosphere',
  colours: '',
  variety: 'strong',
  lettering: 'none',
  avoid: '',
}

/** Form that turns a few choices into image instructions. It doesn't generate images. */
export const ImageStyleHelper = memo(function ImageStyleHelper(props: ImageStyleHelperProps) {
  // `purpose` decides whether the instructions say "article" or "event". `ImageOptionsEditor`
  // passes its own default, "post", so the default here applies just where the prop is omitted.
  const { onApply, disabled = false, purpose = 'event' } = props
  const [isOpen, setOpen] = useState(false)
  const [style, setStyle] = useState(INITIAL_STYLE)
  // Null hides the text field. An empty string means that the user has cleared it: the field
  // stays, but the text can't be applied.
  const [suggestion, setSuggestion] = useState<string | null>(null)
  const trimmedSuggestion = suggestion?.trim() ?? ''
  const generatedInstructions = buildImageStyleInstructions(style, purpose)
  // Right after "Suggest instructions" both texts are equal, so this is false. Typing one more
  // character makes it true, and deleting that character makes it false again.
  const isSuggestionEdited = suggestion !== null && suggestion !== generatedInstructions
  // `isSuggestionEdited` comes from the render before the change, so it compares the suggestion
  // with the choices it was made from. Compared with the new choices, an untouched suggestion
  // would look edited and would be kept.
  const changeImageStyle = (part: Partial<ImageStyle>) => {
    setStyle({ ...style, ...part })
    // Remove the suggested instructions, because they no longer match the choices. Keep them if the
    // user has edited them.
    if (!isSuggestionEdited) setSuggestion(null)
  }
  // The type parameter ties the value to the field: for "variety", `onChange` accepts "strong" or
  // "consistent" but no other text.
  const getFieldProps = <Name extends keyof ImageStyle>(name: Name) => ({
    value: style[name],
    disabled,
    onChange: (value: ImageStyle[Name]) => changeImageStyle({ [name]: value }),
  })
  // Any change creates a new `style` object, so choices count as unsaved even if the user sets
  // them back to their initial values. A closed form doesn't count, although its state is kept for
  // the next time it is opened.
  useUnsavedWorkTracker(isOpen && (style !== INITIAL_STYLE || isSuggestionEdited))
  return (
    <div className="qv-image-helper">
      <Toolbar>
        <Button
          tone="quiet"
          size="small"
          icon="sparkles"
          aria-expanded={isOpen}
          disabled={disabled}
          onClick={() => setOpen(!isOpen)}
        >
          {isOpen ? 'Close image help' : TITLE}
        </Button>
        <HelpTrigger variant="assistant-help" title={TITLE}>
          <p>
            Choose how you want your images to look. We’ll suggest instructions you can edit. No
            images are created in this step.
          </p>
          <p>
            Using the suggestion replaces your current image instructions. Review the instructions
            before using them.
          </p>
        </HelpTrigger>
      </Toolbar>
      {isOpen && (
        <div className="qv-image-helper-form qv-shape-container">
          <FieldGrid columns={2}>
            <SelectField label="Image style" options={LOOKS} {...getFieldProps('look')} />
            <TextField label="Feeling" maxLength={70} {...getFieldProps('feeling')} />
            <TextField
              label="Colors (optional)"
              placeholder="Use Brand Kit by default"
              maxLength={60}
              {...getFieldProps('colours')}
            />
            <SelectField
              label="How different should the images look?"
              options={VARIETIES}
              {...getFieldProps('variety')}
            />
            <SelectField
              label="Words on the image"
              options={LETTERINGS}
              {...getFieldProps('lettering')}
            />
            <TextField
              label="What should we leave out? (optional)"
              maxLength={100}
              {...getFieldProps('avoid')}
            />
          </FieldGrid>
          <Toolbar>
            <Button disabled={disabled} onClick={() => setSuggestion(generatedInstructions)}>
              Suggest instructions
            </Button>
          </Toolbar>
          {suggestion !== null && (
            <>
              <TextAreaField
                label="Your image instructions"
                rows={6}
                maxLength={MAX_LENGTH}
                value={suggestion}
                disabled={disabled}
                help={`${suggestion.length}/${MAX_LENGTH}`}
                onChange={setSuggestion}
              />
              <Toolbar>
                <Button
                  tone="primary"
                  disabled={disabled || !trimmedSuggestion || trimmedSuggestion.length > MAX_LENGTH}
                  onClick={() => {
                    onApply(trimmedSuggestion)
                    // Closing also ends the unsaved-work state, because the text now belongs to
                    // the parent.
                    setOpen(false)
                  }}
                >
                  Use these instructions
                </Button>
              </Toolbar>
            </>
          )}
        </div>
      )}
    </div>
  )
})

/**
 * These labels are also the values, and the chosen one becomes the first sentence of the
 * instructions, such as "Illustrations."
 */
const LOOKS = [
  'Natural-looking photos',
  'Magazine-style photos',
  'Illustrations',
  'Bold posters',
] as const

/**
 * The values are keys of the `VARIETY` texts in `buildImageStyleInstructions.ts`, so change them
 * together.
 */
const VARIETIES = [
  { value: 'strong', label: 'Make each image look different' },
  { value: 'consistent', label: 'Keep a similar style, but change the scene' },
] as const

const LETTERINGS = [
  { value: 'none', label: 'No text' },
  { value: 'title', label: 'Title only' },
] as const
