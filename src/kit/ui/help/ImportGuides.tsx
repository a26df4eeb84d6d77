import { useId, type ReactNode } from 'react'
import { ProviderIcon, UiIcon } from '../../icons/index.ts'
import { AnimatedDetails } from '../../motion/index.ts'
import { NewTabLink } from '../markdown/externalContent.tsx'
import './import-guides.css'

/** How to export a file from another service. */
export interface ImportGuide {
  /** Identifies the service from which the file is exported. Determines the icon of the guide. */
  id: string
  name: string
  subtitle: string
  /** Address of the page where the user can export the file. */
  url: string | undefined
  /** Address of the provider's own instructions. */
  help: string | undefined
  steps: readonly (readonly [title: string, text: string])[]
  /** What the exported file should be or contain, for example its columns or its format. */
  columns: readonly string[]
  note: string
  /** A button for the next step after this guide. */
  action?: ReactNode
}

interface ImportGuidesProps {
  label: string
  guides: readonly ImportGuide[]
  /**
   * Text of the link to each provider, by the guide's `id`. Defaults to "Open" and the guide's
   * name.
   */
  openLabels?: Readonly<Record<string, string>>
  /** Heading above the list of what the exported file contains, such as its columns. */
  checklistHeading?: string
  /** Content above the guides. */
  children?: ReactNode
}

/**
 * Explains how to export a file from each of several services, to import it here. Only one guide is
 * expanded at a time.
 */
export function ImportGuides(props: ImportGuidesProps) {
  const { label, guides, openLabels = {}, checklistHeading = 'Choose this file', children } = props
  const group = useId()
  return (
    <section className="qv-import-guides" aria-label={label}>
      {children && <div className="qv-import-guides-intro">{children}</div>}
      {guides.map((guide) => (
        <AnimatedDetails key={guide.id} name={group}>
          <summary>
            <ProviderIcon provider={guide.id} />
            <span>
              <strong>{guide.name}</strong>
              <small>{guide.subtitle}</small>
            </span>
          </summary>
          <div>
            {guide.url && (
              <NewTabLink href={guide.url}>
                {openLabels[guide.id] ?? `Open ${guide.name}`} <UiIcon name="external" />
              </NewTabLink>
            )}
            <ol>
              {guide.steps.map(([title, text]) => (
                <li key={title}>
                  <strong>{title}</strong>
                  <p>{text}</p>
                </li>
              ))}
            </ol>
            <h4>{checklistHeading}</h4>
            <ul>
              {guide.columns.map((column) => (
                <li key={column}>{column}</li>
              ))}
            </ul>
            <p>{guide.note}</p>
            {guide.action}
            {guide.help && (
              <NewTabLink href={guide.help}>
                Provider’s official help <UiIcon name="external" />
              </NewTabLink>
            )}
          </div>
        </AnimatedDetails>
      ))}
    </section>
  )
}
