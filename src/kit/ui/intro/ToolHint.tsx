import type { ReactNode } from 'react'
import { UiIcon } from '../../icons/index.ts'
import { HelpTrigger } from '../help/HelpTrigger.tsx'
import './tool-hint.css'

interface ToolHintProps {
  /** What the tool is, in a sentence or two. */
  what: string
  how: string
  /** A request to the assistant that shows what it can do here. */
  ask: string
  /** Further sections, for tools that need setting up. */
  children?: ReactNode
}

/** Explains a tool, behind a "?" in its panel's header: `<PanelFrame actions={<ToolHint … />}>`. */
export const ToolHint = ({ what, how, ask, children }: ToolHintProps) => (
  <HelpTrigger title="How does this work?">
    <section>
      <h4>What is this?</h4>
      <p>{what}</p>
    </section>
    <section>
      <h4>How to use it</h4>
      <p>{how}</p>
    </section>
    {children}
    <p className="qv-tool-hint-ask qv-shape-container">
      <UiIcon name="chat" />
      {ask}
    </p>
  </HelpTrigger>
)
