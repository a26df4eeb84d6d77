import { memo, useState } from 'react'
import { HintText, Section, TextAreaField, TextField } from '../../../../kit/ui/index.ts'
import {
  getTextElementContents,
  findEditableTexts,
  replaceElementText,
} from './customSectionTexts.ts'

interface MarkupTextsProps {
  /** HTML of a custom section. */
  html: string
  assistantFieldName: string
  onChange: (html: string) => void
}

const MAX_VISIBLE_FIELDS = 5

/** Edits the texts of a custom HTML section without changing its markup. */
export const MarkupTexts = memo(function MarkupTexts({
  html,
  assistantFieldName,
  onChange,
}: MarkupTextsProps) {
  // Keep the list of texts that were found first. Otherwise, a text that the user empties would no
  // longer be found, and its field would disappear. Only search again if the HTML was changed
  // elsewhere.
  const [parsedMarkup, setParsedMarkup] = useState(() => ({ html, texts: findEditableTexts(html) }))
  if (parsedMarkup.html !== html) setParsedMarkup({ html, texts: findEditableTexts(html) })
  const { texts } = parsedMarkup
  if (texts.length === 0)
    return (
      <HintText>
        Use Preview to view this custom section. Its source is available under Advanced.
      </HintText>
    )
  const currentTexts = getTextElementContents(html)
  const fields = texts.map(({ index, name, isLong }, position) => {
    const Field = isLong ? TextAreaField : TextField
    return (
      <Field
        key={index}
        label={`${name} ${position + 1}`}
        assistantFieldName={`${assistantFieldName}.text${position + 1}`}
        value={currentTexts[index] ?? ''}
        onChange={(text: string) => {
          const next = replaceElementText(html, index, text)
          setParsedMarkup({ html: next, texts })
          onChange(next)
        }}
      />
    )
  })
  return (
    <>
      {fields.slice(0, MAX_VISIBLE_FIELDS)}
      {fields.length > MAX_VISIBLE_FIELDS && (
        <Section
          title={`More text (${fields.length - MAX_VISIBLE_FIELDS})`}
          hidesTitleFromAssistant
        >
          {fields.slice(MAX_VISIBLE_FIELDS)}
        </Section>
      )}
    </>
  )
})
