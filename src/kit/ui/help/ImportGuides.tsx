import { useId, type ReactNode } from 'react'
import { ProviderIcon, UiIcon } from '../../icons/index.ts'
import { AnimatedDetails } from '../../motion/index.ts'
import { OutsideLink } from '../markdown/pieces.tsx'
import './import-guides.css'

/** How to get a file out of somebody else's service. */
export interface ImportGuide {
  /** The provider's key, for its icon. */
  id: string
  name: string
  subtitle: string
  /** Where the provider keeps the file. */
  url: string | undefined
  /** What the provider says about it. */
  help: string | undefined
  steps: readonly (readonly [title: string, text: string])[]
  /** What the right file looks like. */
  columns: readonly string[]
  note: string
  /** A button for what this guide leads to. */
  action?: ReactNode
}

interface ImportGuidesProps {
  label: string
  guides: readonly ImportGuide[]
  /** What the link to the file's place says, where it isn't "Open" and the guide's name. */
  openLabels?: Readonly<Record<string, string>>
  /** Stands above the list of columns. */
  checklist?: string
  /** Stands above them. */
  children?: ReactNode
}

/** Steps for each of a few services; one is open at a time. */
export function ImportGuides(props: ImportGuidesProps) {
  const { label, guides, openLabels = {}, checklist = 'Choose this file', children } = props
  const group = useId()
  return (
    <section className="qv-import-guides" aria-label={label}>
      {children && <div className="qv-import-guides-intro">{children}</div>}
      {guides.map((guide) => (
        <AnimatedDetails key={guide.id} name={group} className="qv-shape-container">
          <summary>
            <ProviderIcon provider={guide.id} />
            <span>
              <strong>{guide.name}</strong>
              <small>{guide.subtitle}</small>
            </span>
          </summary>
          <div>
            {guide.url && (
              <OutsideLink href={guide.url}>
                {openLabels[guide.id] ?? `Open ${guide.name}`} <UiIcon name="external" />
              </OutsideLink>
            )}
            <ol>
              {guide.steps.map(([title, text]) => (
                <li key={title}>
                  <strong>{title}</strong>
                  <p>{text}</p>
                </li>
              ))}
            </ol>
            <h4>{checklist}</h4>
            <ul>
              {guide.columns.map((column) => (
                <li key={column}>{column}</li>
              ))}
            </ul>
            <p>{guide.note}</p>
            {guide.action}
            {guide.help && (
              <OutsideLink href={guide.help}>
                Provider’s official help <UiIcon name="external" />
              </OutsideLink>
            )}
          </div>
        </AnimatedDetails>
      ))}
    </section>
  )
}
