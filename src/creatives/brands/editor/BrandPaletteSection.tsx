/*
 * Edits the colors of the brand kit, each in a card with its screen value, role and print details.
 * The palette is derived from the draft's `colors` and `library`, and cards address their color by
 * its position in that palette. Most fields send a change to the editor at once, but typed HEX
 * values are held back until they are complete, and CMYK numbers are reported on blur. A color can
 * therefore be half typed without an invalid value reaching the kit.
 */
import { useState } from 'react'
import {
  HelpTrigger,
  Button,
  Card,
  Cards,
  ColorField,
  HintText,
  NumberField,
  Section,
  SelectField,
  TextField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { hexToRgb } from '../../../lib/colors.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import type { BrandColor } from '../../document/brand.ts'
import { useBrandKitActions, useKitDraft } from '../brandKitEditor.ts'
import {
  appendWhiteColor,
  changeBrandKitColor,
  MAX_COLORS,
  getBrandKitPalette,
  removeBrandKitColor,
} from './brandKitChanges.ts'

/** Fields for the colors of the brand kit, with their CMYK and Pantone values for print. */
export function BrandPaletteSection() {
  const { editor } = useBrandKitActions()
  // Only select what the palette needs, so that typing in the name or the notes doesn't re-render
  // this section.
  const kitColors = useKitDraft(({ colors, library }) => ({ colors, library }))
  // The count in the title, the cards and the limit on adding all use this derived list, so they
  // agree with each other.
  const palette = getBrandKitPalette(kitColors)
  return (
    <Section title={`Color palette · ${palette.length} colors`}>
      <Toolbar>
        <HelpTrigger icon="info" buttonText="Learn more" title="Digital and print colors">
          <p>
            HEX and RGB are two ways to describe the same screen color. You’ll find CMYK values, the
            profile or paper, and Pantone (PMS) codes in your style guide.
          </p>
          <p>
            They’re for reference only. Files you export from Quorvin don’t include spot colors or
            CMYK.
          </p>
        </HelpTrigger>
      </Toolbar>
      <Cards size="medium" aria-label="Colors">
        {palette.map((color, index) => (
          <BrandColorCard key={index} color={color} index={index} isOnly={palette.length === 1} />
        ))}
      </Cards>
      <div>
        <Button
          size="small"
          icon="add"
          disabled={palette.length >= MAX_COLORS}
          onClick={() => editor.change(appendWhiteColor)}
        >
          Add color
        </Button>
      </div>
    </Section>
  )
}

/**
 * Also sets the order of the options in the role field.
 */
const ROLES: BrandColor['role'][] = ['primary', 'secondary', 'accent', 'background', 'text']

interface ColorCardProps {
  color: BrandColor
  index: number
  /**
   * Hides the remove button on the last card, so that the palette can't be emptied from here.
   */
  isOnly: boolean
}

function BrandColorCard({ color, index, isOnly }: ColorCardProps) {
  const { editor } = useBrandKitActions()
  const { hex, name, role, pantone, print_notes } = color
  // Takes just the changed fields. `index` must be the color's position in the derived palette, as
  // passed by `BrandPaletteSection`.
  const changeBrandColor = (part: Partial<BrandColor>) =>
    editor.change((kit) => changeBrandKitColor(kit, index, part))
  return (
    <Card
      title={name || `Color ${index + 1}`}
      actions={
        !isOnly && (
          <Button
            tone="quiet"
            size="small"
            aria-label={`Remove color ${index + 1}`}
            onClick={() => editor.change((kit) => removeBrandKitColor(kit, index))}
          >
            Remove color
          </Button>
        )
      }
    >
      <div className="qv-brand-pair">
        <ColorField
          label={`Color ${index + 1}`}
          value={hex}
          onChange={(picked) => changeBrandColor({ hex: picked })}
        />
        <HexColorField
          label={`HEX ${index + 1}`}
          value={hex}
          onChange={(hex) => changeBrandColor({ hex })}
        />
      </div>
      <div className="qv-brand-pair">
        <TextField
          label="Color name"
          maxLength={100}
          value={name}
          onChange={(name) => changeBrandColor({ name })}
        />
        <SelectField
          label="Role"
          value={role}
          onChange={(chosen) => changeBrandColor({ role: chosen })}
          options={ROLES.map((each) => ({ value: each, label: titleCaseKey(each) }))}
        />
      </div>
      <HintText>RGB: {hexToRgb(hex)?.join(', ')}</HintText>
      <CmykFields color={color} change={changeBrandColor} />
      <TextField
        label="Pantone / PMS"
        maxLength={100}
        placeholder="Approved code, including C or U"
        value={pantone}
        onChange={(pantone) => changeBrandColor({ pantone })}
      />
      <TextField
        label="Print profile / stock / notes"
        maxLength={500}
        value={print_notes}
        onChange={(print_notes) => changeBrandColor({ print_notes })}
      />
    </Card>
  )
}

interface HexFieldProps {
  label: string
  value: string
  onChange: (hex: string) => void
}

/** A text field for a hex color. The input is applied on blur or Enter. */
function HexColorField({ label, value, onChange }: HexFieldProps) {
  // Null means that nobody is typing and the field shows `value`. An empty string is different: it
  // is a real input, left by a user who cleared the field, so the fallback uses `??` and not `||`.
  const [input, setInput] = useState<string | null>(null)
  const [isInvalid, setInvalid] = useState(false)
  const isEditing = input !== null
  // Called on both Enter and blur. It ends the editing in either case, and a rejected input isn't
  // passed on.
  const applyColorInput = () => {
    // After Enter has applied the input, leaving the field calls this again. Returning here keeps
    // that second call from doing anything, such as clearing an error.
    if (input === null) return
    // Requires the "#" and exactly six hex digits in either case: "#12ab9F" passes, while "#fff"
    // and "12ab9f" fail.
    const isColor = /^#[\da-f]{6}$/i.test(input)
    setInvalid(!isColor)
    // Done for invalid input too, so the field goes back to the last valid color and the error
    // becomes visible, as it is hidden during editing.
    setInput(null)
    // An input equal to the current value isn't reported, so merely retyping the color doesn't
    // count as a change to the kit.
    if (isColor && input !== value) onChange(input)
  }
  return (
    <TextField
      label={label}
      spellCheck={false}
      error={isInvalid && !isEditing ? 'Use a six-digit HEX color.' : null}
      value={input ?? value}
      onChange={setInput}
      onBlur={applyColorInput}
      onKeyDown={({ key }) => {
        // Enter applies the input without moving the focus, so the user can go on typing.
        if (key === 'Enter') applyColorInput()
      }}
    />
  )
}

interface CmykFieldsProps {
  color: BrandColor
  /**
   * Merges the given fields into the color. `CmykFields` uses it for `cmyk` alone.
   */
  change: (part: Partial<BrandColor>) => void
}

/**
 * Fields for the CMYK values of a color. They are only valid together, so clearing one removes all
 * four.
 */
function CmykFields({ color: { cmyk }, change }: CmykFieldsProps) {
  // The labels' order is the order of the four stored numbers. Entering 40 for M in a color
  // without CMYK starts from four zeros and stores [0, 40, 0, 0]. `with` returns a copy, so the
  // array in the current draft isn't modified.
  return (
    <div className="qv-brand-cmyk">
      {['C %', 'M %', 'Y %', 'K %'].map((label, valueIndex) => (
        <NumberField
          key={label}
          label={label}
          reportsOnBlur
          min={0}
          max={100}
          step={0.1}
          value={cmyk?.[valueIndex] ?? null}
          onChange={(value) =>
            change({
              cmyk:
                value === null
                  ? null
                  : ((cmyk ?? [0, 0, 0, 0]).with(valueIndex, value) as BrandColor['cmyk']),
            })
          }
        />
      ))}
    </div>
  )
}
