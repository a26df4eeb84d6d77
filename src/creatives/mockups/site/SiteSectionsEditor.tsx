import { useState } from 'react'
import {
  Button,
  CheckboxField,
  FieldGrid,
  FieldGroup,
  Section,
  SelectField,
  TextAreaField,
  TextField,
  Toolbar,
  useAnnounceNewPosition,
} from '../../../kit/ui/index.ts'
import { toObjectList, toTextOrEmpty, type Fields } from '../../../lib/read.ts'
import { siteSection } from './newSiteTemplate.ts'
import {
  formatOpeningHoursAsText,
  formatSectionItemsAsText,
  htmlToText,
  parseOpeningHours,
  parseSectionItems,
  textToHtml,
} from './sectionText.ts'
import {
  formatKeyAsLabel,
  SITE_SECTION_TYPES,
  toSelectOptions,
  type SiteSection,
  type SiteTemplate,
} from './template.ts'
import type { SiteTemplateEditorState } from './useSiteTemplateEditor.ts'

/** Controls for the sections of the displayed page of a site template, from top to bottom. */
export function SiteSectionsEditor({
  templateEditor,
}: {
  templateEditor: SiteTemplateEditorState
}) {
  const { template, pageKey, editTemplate } = templateEditor
  /**
   * React keys of the sections, after the user has moved, added or removed one. A section keeps its
   * key when it moves, so that clicking a "Move" button again moves the same section.
   */
  const [changedKeys, setChangedKeys] = useState<readonly number[]>([])
  const announceMove = useAnnounceNewPosition()
  const sections = template.layouts[pageKey] ?? []
  // The keys don't fit anymore if the sections were replaced, for example by those of another base.
  const areKeysValid = changedKeys.length === sections.length
  const keys = areKeysValid ? changedKeys : sections.map((_, index) => index)

  const editSections = (change: (sections: readonly SiteSection[]) => SiteSection[]) =>
    editTemplate((current) => ({
      ...current,
      layouts: { ...current.layouts, [pageKey]: change(current.layouts[pageKey] ?? []) },
    }))
  return (
    <>
      {sections.map((section, index) => (
        <SiteSectionEditor
          key={keys[index]}
          section={section}
          index={index}
          isLast={index === sections.length - 1}
          assets={template.assets}
          onChange={(next) => editSections((all) => all.with(index, next))}
          onMove={(step) => {
            setChangedKeys(moveItem(keys, index, step))
            editSections((all) => moveItem(all, index, step))
            announceMove(index + step, sections.length)
          }}
          onRemove={() => {
            setChangedKeys(keys.toSpliced(index, 1))
            editSections((all) => all.toSpliced(index, 1))
          }}
        />
      ))}
      <Button
        size="small"
        onClick={() => {
          setChangedKeys([...keys, Math.max(-1, ...keys) + 1])
          editSections((all) => [...all, siteSection('text', 'New section')])
        }}
      >
        + Add section
      </Button>
    </>
  )
}

const moveItem = <Item,>(all: readonly Item[], index: number, step: 1 | -1): Item[] =>
  all.toSpliced(index, 1).toSpliced(index + step, 0, all[index]!)

interface SectionEditorProps {
  section: SiteSection
  index: number
  isLast: boolean
  assets: SiteTemplate['assets']
  onChange: (section: SiteSection) => void
  onMove: (step: 1 | -1) => void
  onRemove: () => void
}

const SECTION_TYPES_WITH_ITEMS = ['services_grid', 'faq', 'testimonials']

function SiteSectionEditor(props: SectionEditorProps) {
  const { section, index, isLast, assets, onChange, onMove, onRemove } = props
  const { section_type: type, heading, settings } = section
  const updateSectionSettings = (changes: Fields) =>
    onChange({ ...section, settings: { ...settings, ...changes } })
  const getFieldProps = (name: string) => ({
    value: toTextOrEmpty(settings[name]),
    onChange: (value: string) => updateSectionSettings({ [name]: value }),
  })
  const images = toObjectList(settings['images'])
  return (
    <Section
      title={`${index + 1}. ${heading || formatKeyAsLabel(type)}`}
      mountOnOpen
      hidesTitleFromAssistant
    >
      <FieldGrid>
        <SelectField
          label="Section"
          options={toSelectOptions(SITE_SECTION_TYPES)}
          value={type}
          onChange={(section_type) => onChange({ ...section, section_type })}
        />
        <TextField
          label="Heading"
          value={heading}
          onChange={(next) => onChange({ ...section, heading: next })}
        />
        <TextAreaField
          label="Copy"
          rows={4}
          value={htmlToText(section.content_html)}
          onChange={(copy) => onChange({ ...section, content_html: textToHtml(copy) })}
        />
        <TextField label="Button label" {...getFieldProps('button_label')} />
        <TextField label="Button destination" {...getFieldProps('button_url')} />
        <SelectField
          label="Image"
          options={[
            { value: '', label: 'None' },
            ...Object.entries(assets).map(([value, { alt }]) => ({ value, label: alt })),
          ]}
          value={toTextOrEmpty(settings['image_url'])}
          onChange={(key) =>
            updateSectionSettings({
              image_url: key,
              ...(type === 'hero' && { background_image: key, background_type: 'image_overlay' }),
            })
          }
        />
        <TextField label="Image description" {...getFieldProps('image_alt')} />
        {SECTION_TYPES_WITH_ITEMS.includes(type) && (
          <OneItemPerLineField
            label="Items (one per line: heading | description)"
            value={formatSectionItemsAsText(settings)}
            onCommit={(text) => updateSectionSettings({ items: parseSectionItems(type, text) })}
          />
        )}
        {type === 'hours' && (
          <OneItemPerLineField
            label="Hours (day | opening hours)"
            value={formatOpeningHoursAsText(settings)}
            onCommit={(text) => updateSectionSettings({ hours: parseOpeningHours(text) })}
          />
        )}
        {type === 'map' && (
          <TextField label="Google Maps embed URL" {...getFieldProps('map_url')} />
        )}
        {type === 'gallery' && (
          <FieldGroup label="Gallery images">
            {Object.entries(assets).map(([key, { alt }]) => (
              <CheckboxField
                key={key}
                label={alt}
                value={images.some(({ url }) => url === key)}
                onChange={(isOn) =>
                  updateSectionSettings({
                    images: isOn
                      ? [...images, { url: key, alt }]
                      : images.filter(({ url }) => url !== key),
                  })
                }
              />
            ))}
          </FieldGroup>
        )}
      </FieldGrid>
      <Toolbar>
        <Button size="small" disabled={index === 0} title="Move up" onClick={() => onMove(-1)}>
          ↑
        </Button>
        <Button size="small" disabled={isLast} title="Move down" onClick={() => onMove(1)}>
          ↓
        </Button>
        <Button size="small" tone="quiet" onClick={onRemove}>
          Remove
        </Button>
      </Toolbar>
    </Section>
  )
}

interface LinesFieldProps {
  label: string
  value: string
  onCommit: (text: string) => void
}

/**
 * A text field for a list with one item per line. The list is only updated on blur, because
 * unfinished lines can't be parsed.
 */
function OneItemPerLineField({ label, value, onCommit }: LinesFieldProps) {
  const [input, setInput] = useState<string | null>(null)
  return (
    <TextAreaField
      label={label}
      rows={4}
      value={input ?? value}
      onChange={setInput}
      onBlur={() => {
        if (input !== null) onCommit(input)
        setInput(null)
      }}
    />
  )
}
