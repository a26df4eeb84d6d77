/*
 * Renders reference material for people who adjust the widget on their own website: a table of
 * attributes, then examples of CSS and JavaScript. Everything here is text for display, so
 * changing a value changes the documentation and not how the widget behaves.
 */
import type { ReactNode } from 'react'
import { Table } from '../../../kit/ui/index.ts'

/**
 * The name also serves as the ID of the table entry, so it must be unique. Some entries cover two
 * attributes, with their defaults in the same order: for "data-header-color / data-header-text",
 * "dark / white" means a dark background and white text.
 */
const ATTRIBUTES: [name: string, usual: string, description: ReactNode][] = [
  ['data-api', 'page origin', 'Quorvin server URL'],
  [
    'data-widget-key',
    '—',
    <>
      Your account identifier <i>(required)</i>
    </>,
  ],
  ['data-accent', '#f57f32', 'Launcher and button color (#RRGGBB)'],
  [
    'data-position',
    'right',
    <>
      <code>right</code> or <code>left</code> — screen corner
    </>,
  ],
  ['data-title', 'Quorvin', 'Header title text in the chat panel'],
  ['data-logo', 'Quorvin logo', 'HTTPS logo image URL; data-show-logo="0" hides it'],
  [
    'data-font',
    'inherit',
    'inherit, system, Arial, Georgia, Verdana, Lato, Roboto, Open Sans, Montserrat or Poppins',
  ],
  ['data-font-size', '14', 'Text size in pixels (12–20)'],
  ['data-radius', '16', 'Corner radius in pixels (0–24)'],
  ['data-background / data-text-color', 'white / dark', 'Panel and main text colors'],
  ['data-header-color / data-header-text', 'dark / white', 'Header colors'],
  ['data-assistant-color / data-assistant-text', 'light / dark', 'Assistant message colors'],
  ['data-visitor-color / data-visitor-text', 'accent / white', 'Visitor message colors'],
  ['data-input-color / data-input-text', 'white / dark', 'Input colors'],
  ['data-border-color / data-button-text', 'gray / white', 'Border and button text colors'],
]

/**
 * Shown as is in a `pre` element and not applied to this page. Its lines start at the margin
 * because indentation would be visible to the user.
 */
const STYLES = `/* Move the bubble */
#qv-widget-bubble { bottom: 80px; right: 40px; }

/* Resize the panel */
#qv-widget-panel { width: 420px; height: 600px; }

/* Hide on mobile */
@media (max-width: 480px) { #qv-widget-container { display: none; } }`

/**
 * Displayed like the styles and never run here. `QuorvinWidget` is expected on the website that
 * has the widget.
 */
const SCRIPT = `// Open or close the chat panel
QuorvinWidget.toggle()

// Open from a custom button
document.getElementById('my-btn').addEventListener('click', () => QuorvinWidget.toggle())`

/**
 * Turns each tuple into an object for the table, for example `['data-radius', '16', …]` into an
 * entry with the ID "data-radius" and the usual value "16".
 */
export function WidgetPlacementGuide() {
  return (
    <>
      <h4>Data Attributes</h4>
      <Table
        label="Data Attributes"
        entries={ATTRIBUTES.map(([name, usual, description]) => ({ id: name, usual, description }))}
        columns={[
          { name: 'Attribute', cell: ({ id }) => <code>{id}</code> },
          { name: 'Default', cell: ({ usual }) => usual },
          { name: 'Description', cell: ({ description }) => <span>{description}</span> },
        ]}
        getName={({ id }) => id}
      />
      <h4>CSS Overrides</h4>
      <p>
        The widget uses <code>#qv-widget-container</code> as its root. Override any styles with
        higher specificity:
      </p>
      <div className="qv-chat-code">
        <pre translate="no">{STYLES}</pre>
      </div>
      <h4>JavaScript API</h4>
      <p>Control the widget programmatically after it loads:</p>
      <div className="qv-chat-code">
        <pre translate="no">{SCRIPT}</pre>
      </div>
    </>
  )
}
