/*
 * Maps the footer text and three checkboxes to fields of the design; with nothing set, neither
 * header nor footer is repeated, but page numbers are on.
 */
import { CheckboxField, HintText } from '../../../../kit/ui/index.ts'
import { SaveOnBlurField } from '../blocks/fields.tsx'
import type { DesignControlsProps } from './useTemplateAppearance.ts'

/** Fields for what is repeated on each printed page. */
export function PrintedHeaderFooterControls({ design, onChange }: DesignControlsProps) {
  // The two scopes are stored as words, and their unchecked values differ: clearing the header box
  // writes 'first', clearing the footer box writes 'last'. Page numbers are compared with `false`,
  // so an unset field counts as checked.
  return (
    <>
      <SaveOnBlurField
        name="footer_text"
        label="Footer text"
        maxLength={300}
        value={design.footer_text ?? ''}
        onSave={(footer_text) => onChange({ footer_text })}
      />
      <CheckboxField
        label="Repeat header graphic on printed pages"
        value={design.header_scope === 'all'}
        onChange={(all) => onChange({ header_scope: all ? 'all' : 'first' })}
      />
      <CheckboxField
        label="Repeat footer on printed pages"
        value={design.footer_scope === 'all'}
        onChange={(all) => onChange({ footer_scope: all ? 'all' : 'last' })}
      />
      <CheckboxField
        label="Print page numbers"
        value={design.page_numbers !== false}
        onChange={(page_numbers) => onChange({ page_numbers })}
      />
      <HintText>
        For repeating artwork and page numbers, use Print / Save as PDF in Chrome or Edge.
      </HintText>
    </>
  )
}
