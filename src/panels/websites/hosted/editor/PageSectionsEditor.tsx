import { memo, useLayoutEffect, useRef, useState } from 'react'
import { useStableCallback } from '../../../../kit/data/index.ts'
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
  /** Also includes changes that were made since the last render. */
  const latestSections = useRef(sections)
  useLayoutEffect(() => {
    latestSections.current = sections
  })
  const changeSections = (newSections: PageSection[]) => {
    latestSections.current = newSections
    onChange({ sections: newSections })
  }
  // These functions stay the same on every render, so that typing in one section doesn't re-render
  // the others.
  const changeSection = useStableCallback((key: string, changes: Partial<PageSection>) =>
    changeSections(
      latestSections.current.map((each) => (each.key === key ? { ...each, ...changes } : each)),
    ),
  )
  const moveSection = useStableCallback((key: string, offset: -1 | 1) => {
    const newSections = [...latestSections.current]
    const index = newSections.findIndex((section) => section.key === key)
    newSections.splice(index + offset, 0, ...newSections.splice(index, 1))
    changeSections(newSections)
    announceMove(index + offset, newSections.length)
  })
  const removeSection = useStableCallback((key: string) =>
    changeSections(latestSections.current.filter((section) => section.key !== key)),
  )
  const [addedKey, setAddedKey] = useState<string | null>(null)
  const addTextSection = () => {
    const section = createTextSection()
    changeSections([...latestSections.current, section])
    setAddedKey(section.key)
  }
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
          onChange={changeSection}
          onMove={moveSection}
          onRemove={removeSection}
        />
      ))}
      <Toolbar>
        <Button size="small" icon="add" onClick={addTextSection}>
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

const createTextSection = (): PageSection => ({
  key: createUuid(),
  id: null,
  section_type: 'text',
  heading: 'New section',
  content_html: '',
  settings: {},
  is_visible: 1,
})

interface PageSectionFieldsProps {
  section: PageSection
  number: number
  isLast: boolean
  startsOpen: boolean
  siteUrl: string
  onChange: (key: string, changes: Partial<PageSection>) => void
  onMove: (key: string, offset: -1 | 1) => void
  onRemove: (key: string) => void
}

const PageSectionFields = memo(function PageSectionFields(props: PageSectionFieldsProps) {
  const { section, number, startsOpen, siteUrl, onChange } = props
  const { key, heading, content_html: html } = section
  const [isOpenAtFirst] = useState(startsOpen)
  const changeHeading = useStableCallback((newHeading: string) =>
    onChange(key, { heading: newHeading }),
  )
  const changeHtml = useStableCallback((newHtml: string) =>
    onChange(key, { content_html: newHtml }),
  )
  const assistantFieldName = `sections.${number}`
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
        assistantFieldName={`${assistantFieldName}.heading`}
        value={heading}
        onChange={changeHeading}
      />
      {section.section_type === 'html' ? (
        <MarkupTexts html={html} assistantFieldName={assistantFieldName} onChange={changeHtml} />
      ) : (
        <RichText
          value={html}
          siteUrl={siteUrl}
          assistantFieldName={`${assistantFieldName}.content_html`}
          onChange={changeHtml}
        />
      )}
      <Section title="Advanced" hidesTitleFromAssistant mountOnOpen>
        <SectionAdvancedFields {...props} onHtmlChange={changeHtml} />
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
  onChange,
  onMove,
  onRemove,
  onHtmlChange,
}: AdvancedFieldsProps) {
  const { key, settings } = section
  const simpleSettings = Object.entries(settings).filter(
    ([, value]) => typeof value === 'string' || typeof value === 'number',
  )
  const changeSectionSetting = (name: string, value: string | number) =>
    onChange(key, { settings: { ...settings, [name]: value } })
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
        onChange={(isShown) => onChange(key, { is_visible: isShown ? 1 : 0 })}
      />
      <Toolbar>
        {number > 1 && (
          <Button
            size="small"
            aria-label={`Move section ${number} earlier`}
            onClick={() => onMove(key, -1)}
          >
            ↑ Move section earlier
          </Button>
        )}
        {!isLast && (
          <Button
            size="small"
            aria-label={`Move section ${number} later`}
            onClick={() => onMove(key, 1)}
          >
            ↓ Move section later
          </Button>
        )}
        <InlineConfirmation
          question={`Remove section ${number} from this draft?`}
          confirmLabel="Remove"
          onConfirm={() => onRemove(key)}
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
