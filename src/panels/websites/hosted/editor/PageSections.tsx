import { memo, useLayoutEffect, useState } from 'react'
import {
  Button,
  CheckboxField,
  ConfirmInPlace,
  NumberField,
  OutsideLink,
  Section,
  TextAreaField,
  TextField,
  Toolbar,
  useAnnounceMove,
} from '../../../../kit/ui/index.ts'
import { uuid } from '../../../../lib/ids.ts'
import { webAddress } from '../../../../lib/urls.ts'
import type { HostedSite } from '../sites/hostedSites.ts'
import { sectionName, labelFromKey, type PageSection } from './content.ts'
import { MarkupTexts } from './MarkupTexts.tsx'
import { RichText } from './RichText.tsx'

interface PageSectionsProps {
  site: HostedSite
  pageId: number | null
  sections: readonly PageSection[]
  onChange: (part: { sections: PageSection[] }) => void
}

/** Edits the sections of a page. */
export function PageSections({ site, pageId, sections, onChange }: PageSectionsProps) {
  const tellMoved = useAnnounceMove()
  const [edits] = useState(() => createEdits(onChange, tellMoved))
  useLayoutEffect(() => edits.follow(sections))
  const [added, setAdded] = useState<string | null>(null)
  return (
    <section className="qv-site-sections" aria-label="Page content">
      <h3>Page content</h3>
      {sections.map((section, index) => (
        <PageSectionFields
          key={section.key}
          section={section}
          number={index + 1}
          isLast={index === sections.length - 1}
          startsOpen={sections.length === 1 || section.key === added}
          siteUrl={site.site_url}
          edits={edits}
        />
      ))}
      <Toolbar>
        <Button size="small" icon="add" onClick={() => setAdded(edits.add())}>
          Add text section
        </Button>
        {pageId !== null && (
          <OutsideLink href={webAddress(`${site.site_url}/admin/?tab=page&page_id=${pageId}`)}>
            Open full page designer
          </OutsideLink>
        )}
      </Toolbar>
    </section>
  )
}

type Edits = ReturnType<typeof createEdits>

/**
 * Creates callbacks that stay the same on every render, so that typing in one section doesn't
 * re-render the others.
 */
function createEdits(
  onChange: PageSectionsProps['onChange'],
  tellMoved: ReturnType<typeof useAnnounceMove>,
) {
  let sections: readonly PageSection[] = []
  const set = (next: PageSection[]) => {
    sections = next
    onChange({ sections: next })
  }
  return {
    follow(latest: readonly PageSection[]) {
      sections = latest
    },
    change: (key: string, part: Partial<PageSection>) =>
      set(sections.map((section) => (section.key === key ? { ...section, ...part } : section))),
    move(key: string, by: number) {
      const next = [...sections]
      const index = next.findIndex((section) => section.key === key)
      next.splice(index + by, 0, ...next.splice(index, 1))
      set(next)
      tellMoved(index + by, next.length)
    },
    remove: (key: string) => set(sections.filter((section) => section.key !== key)),
    add(): string {
      const key = uuid()
      set([
        ...sections,
        {
          key,
          id: null,
          section_type: 'text',
          heading: 'New section',
          content_html: '',
          settings: {},
          is_visible: 1,
        },
      ])
      return key
    },
  }
}

interface PageSectionFieldsProps {
  section: PageSection
  number: number
  isLast: boolean
  startsOpen: boolean
  siteUrl: string
  edits: Edits
}

const PageSectionFields = memo(function PageSectionFields(props: PageSectionFieldsProps) {
  const { section, number, startsOpen, siteUrl, edits } = props
  const { key, heading, content_html: html } = section
  const [isOpenAtFirst] = useState(startsOpen)
  const [change] = useState(() => ({
    heading: (text: string) => edits.change(key, { heading: text }),
    html: (markup: string) => edits.change(key, { content_html: markup }),
  }))
  const field = `sections.${number}`
  return (
    <Section
      title={`${number}. ${sectionName(section)}`}
      hint={section.is_visible === 0 && 'Hidden'}
      named={false}
      initiallyOpen={isOpenAtFirst}
      mountOnOpen
    >
      <TextField
        label="Section heading"
        field={`${field}.heading`}
        value={heading}
        onChange={change.heading}
      />
      {section.section_type === 'html' ? (
        <MarkupTexts html={html} field={field} onChange={change.html} />
      ) : (
        <RichText
          value={html}
          siteUrl={siteUrl}
          field={`${field}.content_html`}
          onChange={change.html}
        />
      )}
      <Section title="Advanced" named={false} mountOnOpen>
        <AdvancedFields {...props} onHtml={change.html} />
      </Section>
    </Section>
  )
})

interface AdvancedFieldsProps extends PageSectionFieldsProps {
  onHtml: (html: string) => void
}

function AdvancedFields({ section, number, isLast, edits, onHtml }: AdvancedFieldsProps) {
  const { key, settings } = section
  const own = Object.entries(settings).filter(
    ([, value]) => typeof value === 'string' || typeof value === 'number',
  )
  const set = (name: string, value: string | number) =>
    edits.change(key, { settings: { ...settings, [name]: value } })
  return (
    <>
      {section.section_type === 'html' && (
        <TextAreaField
          label="Custom HTML source"
          rows={8}
          spellCheck={false}
          value={section.content_html}
          onChange={onHtml}
        />
      )}
      <CheckboxField
        label="Show this section on the page"
        value={section.is_visible !== 0}
        onChange={(isShown) => edits.change(key, { is_visible: isShown ? 1 : 0 })}
      />
      <Toolbar>
        {number > 1 && (
          <Button
            size="small"
            aria-label={`Move section ${number} earlier`}
            onClick={() => edits.move(key, -1)}
          >
            ↑ Move section earlier
          </Button>
        )}
        {!isLast && (
          <Button
            size="small"
            aria-label={`Move section ${number} later`}
            onClick={() => edits.move(key, 1)}
          >
            ↓ Move section later
          </Button>
        )}
        <ConfirmInPlace
          question={`Remove section ${number} from this draft?`}
          confirm="Remove"
          onConfirm={() => edits.remove(key)}
          trigger={(button) => (
            <Button tone="quiet" size="small" icon="delete" {...button}>
              Remove section
            </Button>
          )}
        />
      </Toolbar>
      {own.length > 0 && (
        <Section title="Section settings" named={false}>
          {own.map(([name, value]) =>
            typeof value === 'number' ? (
              <NumberField
                key={name}
                label={labelFromKey(name)}
                step="any"
                required
                value={value}
                onChange={(next) => set(name, next)}
              />
            ) : (
              <TextField
                key={name}
                label={labelFromKey(name)}
                value={String(value)}
                onChange={(next) => set(name, next)}
              />
            ),
          )}
        </Section>
      )}
    </>
  )
}
