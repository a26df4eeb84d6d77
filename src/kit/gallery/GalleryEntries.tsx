import { Component, type ReactNode } from 'react'
import { Toasts } from '../ui/index.ts'
import { ENTRIES } from './entries.ts'

/** Renders all entries of the gallery, or only the one with this id. */
export function GalleryEntries({ shownEntryId }: { shownEntryId: string | null }) {
  const entries = ENTRIES.filter(({ id }) => shownEntryId === null || shownEntryId === id)
  return (
    <main className="qv-gallery-pieces">
      {entries.map(({ id, title, examples }) => (
        <section key={id} id={id}>
          <h2>{title}</h2>
          {Object.entries(examples).map(([name, Example]) => (
            <figure key={name}>
              <figcaption>
                {/* Examples may contain headings, which need a heading of a higher level above
                    them. */}
                <h3>{name}</h3>
              </figcaption>
              <Boundary>
                <Example />
              </Boundary>
            </figure>
          ))}
        </section>
      ))}
      <Toasts />
    </main>
  )
}

/** Catches the errors of one gallery example, so that the others still render. */
class Boundary extends Component<{ children: ReactNode }, { error: Error | null }> {
  override state = { error: null as Error | null }
  static getDerivedStateFromError = (error: Error) => ({ error })
  override render() {
    return this.state.error ? <pre>{this.state.error.stack}</pre> : this.props.children
  }
}
