import { memo, useState } from 'react'
import { Hint, Section, TextAreaField, TextField } from '../../../../kit/ui/index.ts'
import { textByPlace, textsOf, withTextAt } from './html.ts'

interface MarkupTextsProps {
  /** Markup of the site's own, which is more than text. */
  html: string
  field: string
  onChange: (html: string) => void
}

const AT_ONCE = 5

/** The words of a part that is markup, without the markup. */
export const MarkupTexts = memo(function MarkupTexts({ html, field, onChange }: MarkupTextsProps) {
  // A text that is emptied keeps its place: only other markup brings other fields.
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
