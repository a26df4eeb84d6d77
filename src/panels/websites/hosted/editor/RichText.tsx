import { memo, useLayoutEffect, useRef, type ClipboardEvent } from 'react'
import { alertUser, Button, promptUser, Section, TextAreaField } from '../../../../kit/ui/index.ts'
import { savedHtml, shownHtml } from './html.ts'
import { linkDestination } from './linkDestination.ts'

interface RichTextProps {
  /** The markup as the site has it. */
  value: string
  /** Where its pictures lie. */
  siteUrl: string
  /** The name under which the assistant reads it. */
  field: string
  onChange: (html: string) => void
}

interface Command {
  label: string
  /** Where the label is a mere sign. */
  name?: string
  command: string
  value?: string
}

const COMMANDS: readonly Command[] = [
  { label: 'B', name: 'Bold', command: 'bold' },
  { label: 'I', name: 'Italic', command: 'italic' },
  { label: '• List', command: 'insertUnorderedList' },
  { label: '1. List', command: 'insertOrderedList' },
  { label: 'Clear style', command: 'removeFormat' },
  { label: 'H2', command: 'formatBlock', value: 'h2' },
  { label: 'Paragraph', command: 'formatBlock', value: 'p' },
]

const NO_DESTINATION =
  'That isn’t a valid link. Enter a website (example.com), a page of this site (/contact), tel: with a phone number or mailto: with an email address.'

/** The text of a page, article or event, written as it will be read. */
export const RichText = memo(function RichText({ value, siteUrl, field, onChange }: RichTextProps) {
  const area = useRef<HTMLDivElement>(null)
  /** What stands in it, as the site would have it. */
  const shown = useRef<string | null>(null)
  const show = () => {
    const element = area.current
    // Nothing that comes in may move the caret.
    if (!element || element === document.activeElement || shown.current === value) return
    shown.current = value
    element.innerHTML = shownHtml(value, siteUrl) || '<p><br></p>'
  }
  useLayoutEffect(show)
  const emitChange = () => {
    const html = savedHtml(area.current?.innerHTML ?? '')
    if (html === shown.current) return
    shown.current = html
    onChange(html)
  }
  // No other way lets the user undo what a button did with the keys of the browser.
  const apply = (command: string, argument?: string) => {
    area.current?.focus()
    document.execCommand('defaultParagraphSeparator', false, 'p')
    document.execCommand('styleWithCSS', false, 'false')
    document.execCommand(command, false, argument)
    emitChange()
  }
  const link = () => {
    const typed = promptUser('Link destination (HTTPS or /page)')?.trim()
    if (!typed) return
    const address = linkDestination(typed)
    if (address) apply('createLink', address)
    else alertUser(NO_DESTINATION)
  }
  const paste = (event: ClipboardEvent) => {
    event.preventDefault()
    apply('insertText', event.clipboardData.getData('text/plain'))
  }
  return (
    <div className="qv-site-text">
      <div role="toolbar" aria-label="Text style">
        {COMMANDS.map(({ label, name, command, value: argument }) => (
          <Button
            key={label}
            tone="quiet"
            size="small"
            aria-label={name}
            title={name}
            data-style={name}
            // What is marked in the text stays marked.
            onMouseDown={(event) => event.preventDefault()}
            onClick={() => apply(command, argument)}
          >
            {label}
          </Button>
        ))}
        <Button
          tone="quiet"
          size="small"
          onMouseDown={(event) => event.preventDefault()}
          onClick={link}
        >
          Link
        </Button>
      </div>
      <div
        ref={area}
        className="qv-md"
        role="textbox"
        tabIndex={0}
        aria-label="Content"
        aria-multiline="true"
        contentEditable
        // A translation would be saved as the user’s own words.
        translate="no"
        suppressContentEditableWarning
        spellCheck
        data-panel-field={field}
        onFocus={() => document.execCommand('defaultParagraphSeparator', false, 'p')}
        onInput={emitChange}
        onBlur={show}
        onPaste={paste}
        // It would bring the markup of another page along.
        onDrop={(event) => event.preventDefault()}
      />
      <Section title="HTML source" named={false} mountOnOpen>
        <TextAreaField
          label="HTML source"
          hideLabel
          rows={6}
          spellCheck={false}
          value={value}
          onChange={onChange}
        />
      </Section>
    </div>
  )
})
