import { memo, useLayoutEffect, useState } from 'react'
import {
  Button,
  CheckboxField,
  InlineConfirmation,
  NumberField,
  NewTabLink,
  Section,
  TextAreaField,
  TextField,
  Toolbar,
  useAnnounceNewPosition,
} from '../../../../kit/ui/index.ts'
import { createUuid } from '../../../../lib/ids.ts'
import { parseWebsiteUrl } from '../../../../lib/urls.ts'
import type { HostedSite } from '../sites/hostedSites.ts'
import { getSectionName, labelFromKey, type PageSection } from './content.ts'
import { MarkupTexts } from './MarkupTexts.tsx'
import { RichText } from './RichText.tsx'

interface PageSectionsProps {
  site: HostedSite
  pageId: number | null
  sections: readonly PageSection[]
  onChange: (part: { sections: PageSection[] }) => void
}

/** Edits the sections of a page. */
export function PageSectionsEditor({ site, pageId, sections, onChange }: PageSectionsProps) {
  const announceMove = useAnnounceNewPosition()
  const [sectionActions] = useState(() => createSectionActions(onChange, announceMove))
  useLayoutEffect(() => sectionActions.setLatestSections(sections))
  const [addedKey, setAddedKey] = useState<string | null>(null)
  return (
    <section className="qv-site-sections" aria-label="Page content">
      <h3>Page content</h3>
      {sections.map((section, index) => (
        <PageSectionFields
          key={section.key}
          section={section}
          number={index + 1}
          isLast={index === sections.length - 1}
          startsOpen={sections.length === 1 || section.key === addedKey}
          siteUrl={site.site_url}
          sectionActions={sectionActions}
        />
      ))}
      <Toolbar>
        <Button size="small" icon="add" onClick={() => setAddedKey(sectionActions.add())}>
          Add text section
        </Button>
        {pageId !== null && (
          <NewTabLink href={parseWebsiteUrl(`${site.site_url}/admin/?tab=page&page_id=${pageId}`)}>
            Open full page designer
          </NewTabLink>
        )}
      </Toolbar>
    </section>
  )
}

type SectionActions = ReturnType<typeof createSectionActions>

/**
 * Creates callbacks that stay the same on every render, so that typing in one section doesn't
 * re-render the others.
 */
function createSectionActions(
  onChange: PageSectionsProps['onChange'],
  announceMove: ReturnType<typeof useAnnounceNewPosition>,
) {
  let sections: readonly PageSection[] = []
  const changePageSections = (newSections: PageSection[]) => {
    sections = newSections
    onChange({ sections: newSections })
  }
  return {
    setLatestSections(latest: readonly PageSection[]) {
      sections = latest
    },
    change: (key: string, part: Partial<PageSection>) =>
      changePageSections(
        sections.map((section) => (section.key === key ? { ...section, ...part } : section)),
      ),
    move(key: string, by: number) {
      const next = [...sections]
      const index = next.findIndex((section) => section.key === key)
      next.splice(index + by, 0, ...next.splice(index, 1))
      changePageSections(next)
      announceMove(index + by, next.length)
    },
    remove: (key: string) => changePageSections(sections.filter((section) => section.key !== key)),
    add(): string {
      const key = createUuid()
      changePageSections([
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
  sectionActions: SectionActions
}

const PageSectionFields = memo(function PageSectionFields(props: PageSectionFieldsProps) {
  const { section, number, startsOpen, siteUrl, sectionActions } = props
  const { key, heading, content_html: html } = section
  const [isOpenAtFirst] = useState(startsOpen)
  const [change] = useState(() => ({
    heading: (text: string) => sectionActions.change(key, { heading: text }),
    html: (markup: string) => sectionActions.change(key, { content_html: markup }),
  }))
  const field = `sections.${number}`
  return (
    <Section
      title={`${number}. ${getSectionName(section)}`}
      hint={section.is_visible === 0 && 'Hidden'}
      hidesTitleFromAssistant
      initiallyOpen={isOpenAtFirst}
      mountOnOpen
    >
      <TextField
        label="Section heading"
        assistantFieldName={`${field}.heading`}
        value={heading}
        onChange={change.heading}
      />
      {section.section_type === 'html' ? (
        <MarkupTexts html={html} assistantFieldName={field} onChange={change.html} />
      ) : (
        <RichText
          value={html}
          siteUrl={siteUrl}
          assistantFieldName={`${field}.content_html`}
          onChange={change.html}
        />
      )}
      <Section title="Advanced" hidesTitleFromAssistant mountOnOpen>
        <SectionAdvancedFields {...props} onHtmlChange={change.html} />
      </Section>
    </Section>
  )
})

interface AdvancedFieldsProps extends PageSectionFieldsProps {
  onHtmlChange: (html: string) => void
}

function SectionAdvancedFields({
  section,
  number,
  isLast,
  sectionActions,
  onHtmlChange,
}: AdvancedFieldsProps) {
  const { key, settings } = section
  const simpleSettings = Object.entries(settings).filter(
    ([, value]) => typeof value === 'string' || typeof value === 'number',
  )
  const changeSectionSetting = (name: string, value: string | number) =>
    sectionActions.change(key, { settings: { ...settings, [name]: value } })
  return (
    <>
      {section.section_type === 'html' && (
        <TextAreaField
          label="Custom HTML source"
          rows={8}
          spellCheck={false}
          value={section.content_html}
          onChange={onHtmlChange}
        />
      )}
      <CheckboxField
        label="Show this section on the page"
        value={section.is_visible !== 0}
        onChange={(isShown) => sectionActions.change(key, { is_visible: isShown ? 1 : 0 })}
      />
      <Toolbar>
        {number > 1 && (
          <Button
            size="small"
            aria-label={`Move section ${number} earlier`}
            onClick={() => sectionActions.move(key, -1)}
          >
            ↑ Move section earlier
          </Button>
        )}
        {!isLast && (
          <Button
            size="small"
            aria-label={`Move section ${number} later`}
            onClick={() => sectionActions.move(key, 1)}
          >
            ↓ Move section later
          </Button>
        )}
        <InlineConfirmation
          question={`Remove section ${number} from this draft?`}
          confirmLabel="Remove"
          onConfirm={() => sectionActions.remove(key)}
          trigger={(button) => (
            <Button tone="quiet" size="small" icon="delete" {...button}>
              Remove section
            </Button>
          )}
        />
      </Toolbar>
      {simpleSettings.length > 0 && (
        <Section title="Section settings" hidesTitleFromAssistant>
          {simpleSettings.map(([name, value]) =>
            typeof value === 'number' ? (
              <NumberField
                key={name}
                label={labelFromKey(name)}
                step="any"
                required
                value={value}
                onChange={(next) => changeSectionSetting(name, next)}
              />
            ) : (
              <TextField
                key={name}
                label={labelFromKey(name)}
                value={String(value)}
                onChange={(next) => changeSectionSetting(name, next)}
              />
            ),
          )}
        </Section>
      )}
    </>
  )
}
