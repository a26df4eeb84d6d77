import { memo, useState } from 'react'
import { Hint, Section, TextAreaField, TextField } from '../../../../kit/ui/index.ts'
import { textByPlace, textsOf, withTextAt } from './html.ts'

interface MarkupTextsProps {
  /** HTML of a custom section. */
  html: string
  field: string
  onChange: (html: string) => void
}

const AT_ONCE = 5

/** Edits the texts of a custom HTML section without changing its markup. */
export const MarkupTexts = memo(function MarkupTexts({ html, field, onChange }: MarkupTextsProps) {
  // Keep the field of a text that the user has emptied. The list of fields only changes if the HTML
  // was changed elsewhere.
  const [known, setKnown] = useState(() => ({ html, texts: textsOf(html) }))
  if (known.html !== html) setKnown({ html, texts: textsOf(html) })
  const { texts } = known
  if (texts.length === 0)
    return (
      <Hint>Use Preview to view this custom section. Its source is available under Advanced.</Hint>
    )
  const written = textByPlace(html)
  const fields = texts.map(({ index, name, isLong }, at) => {
    const Field = isLong ? TextAreaField : TextField
    return (
      <Field
        key={index}
        label={`${name} ${at + 1}`}
        field={`${field}.text${at + 1}`}
        value={written[index] ?? ''}
        onChange={(text: string) => {
          const next = withTextAt(html, index, text)
          setKnown({ html: next, texts })
          onChange(next)
        }}
      />
    )
  })
  return (
    <>
      {fields.slice(0, AT_ONCE)}
      {fields.length > AT_ONCE && (
        <Section title={`More text (${fields.length - AT_ONCE})`} named={false}>
          {fields.slice(AT_ONCE)}
        </Section>
      )}
    </>
  )
})
