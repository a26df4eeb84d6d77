import { memo, useLayoutEffect, useRef, type ClipboardEvent } from 'react'
import { alertUser, Button, promptUser, Section, TextAreaField } from '../../../../kit/ui/index.ts'
import { savedHtml, shownHtml } from './html.ts'
import { linkDestination } from './linkDestination.ts'

interface RichTextProps {
  /** The HTML as it is saved on the site. */
  value: string
  /** Base URL for the site's images. */
  siteUrl: string
  /** Identifies the field for the assistant. */
  field: string
  onChange: (html: string) => void
}

interface Command {
  label: string
  /** Accessible name, if the label is only a symbol. */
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

/** Rich text editor for a page, article or event. */
export const RichText = memo(function RichText({ value, siteUrl, field, onChange }: RichTextProps) {
  const area = useRef<HTMLDivElement>(null)
  /** The editor's content, as it would be saved on the site. */
  const shown = useRef<string | null>(null)
  const show = () => {
    const element = area.current
    // Don't replace the content while the user is typing, because that would move the caret.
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
  // `execCommand` is deprecated, but nothing else keeps the browser's undo history working.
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
            // Keep the selected text selected.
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
        // The browser's translation would be saved as the user's own text.
        translate="no"
        suppressContentEditableWarning
        spellCheck
        data-panel-field={field}
        onFocus={() => document.execCommand('defaultParagraphSeparator', false, 'p')}
        onInput={emitChange}
        onBlur={show}
        onPaste={paste}
        // Dropped content would include the markup of another page.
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
