import { memo, useLayoutEffect, useRef, type ClipboardEvent } from 'react'
import { alertUser, Button, promptUser, Section, TextAreaField } from '../../../../kit/ui/index.ts'
import { convertHtmlForSaving, convertHtmlForEditing } from './editableHtml.ts'
import { parseLinkDestination } from './parseLinkDestination.ts'

interface RichTextProps {
  /** The HTML as it is saved on the site. */
  value: string
  /** Base URL for the site's images. */
  siteUrl: string
  /** Identifies the field for the assistant. */
  assistantFieldName: string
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

const INVALID_LINK =
  'That isn’t a valid link. Enter a web address (example.com), a page on this site (/contact), “tel:” and a phone number, or “mailto:” and an email address.'

/** Rich text editor for a page, article or event. */
export const RichText = memo(function RichText({
  value,
  siteUrl,
  assistantFieldName,
  onChange,
}: RichTextProps) {
  const editorRef = useRef<HTMLDivElement>(null)
  /** The HTML that was last received as `value` or passed to `onChange`. */
  const lastSyncedHtml = useRef<string | null>(null)
  /**
   * Displays a changed `value`. Runs after every render, and on blur if the editor had the focus when
   * `value` has changed.
   */
  const updateEditorContent = () => {
    const element = editorRef.current
    // Don't replace the content while the user is typing, because that would move the caret.
    if (!element || element === document.activeElement || lastSyncedHtml.current === value) return
    lastSyncedHtml.current = value
    element.innerHTML = convertHtmlForEditing(value, siteUrl) || '<p><br></p>'
  }
  useLayoutEffect(updateEditorContent)
  const emitHtmlIfChanged = () => {
    const html = convertHtmlForSaving(editorRef.current?.innerHTML ?? '')
    if (html === lastSyncedHtml.current) return
    lastSyncedHtml.current = html
    onChange(html)
  }
  // Use `execCommand` although it's deprecated, because nothing else keeps the browser's undo
  // history working.
  const runEditorCommand = (command: string, argument?: string) => {
    editorRef.current?.focus()
    document.execCommand('defaultParagraphSeparator', false, 'p')
    document.execCommand('styleWithCSS', false, 'false')
    document.execCommand(command, false, argument)
    emitHtmlIfChanged()
  }
  const promptAndInsertLink = () => {
    const input = promptUser('Link destination (HTTPS or /page)')?.trim()
    if (!input) return
    const url = parseLinkDestination(input)
    if (url) runEditorCommand('createLink', url)
    else alertUser(INVALID_LINK)
  }
  const handlePaste = (event: ClipboardEvent) => {
    event.preventDefault()
    runEditorCommand('insertText', event.clipboardData.getData('text/plain'))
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
            // Prevent a click on the button from clearing the selection in the text.
            onMouseDown={(event) => event.preventDefault()}
            onClick={() => runEditorCommand(command, argument)}
          >
            {label}
          </Button>
        ))}
        <Button
          tone="quiet"
          size="small"
          onMouseDown={(event) => event.preventDefault()}
          onClick={promptAndInsertLink}
        >
          Link
        </Button>
      </div>
      <div
        ref={editorRef}
        className="qv-md"
        role="textbox"
        tabIndex={0}
        aria-label="Content"
        aria-multiline="true"
        contentEditable
        // Prevent the browser from translating the text, because the translation would be saved as
        // the user's own text.
        translate="no"
        suppressContentEditableWarning
        spellCheck
        data-panel-field={assistantFieldName}
        onFocus={() => document.execCommand('defaultParagraphSeparator', false, 'p')}
        onInput={emitHtmlIfChanged}
        onBlur={updateEditorContent}
        onPaste={handlePaste}
        // Prevent dropping, because dropped content would include the markup of another page.
        onDrop={(event) => event.preventDefault()}
      />
      <Section title="HTML source" hidesTitleFromAssistant mountOnOpen>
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
