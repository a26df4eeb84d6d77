import { memo, useMemo, useState } from 'react'
import { FilesImagePicker } from '../../../files/index.ts'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useAction, useLoad, useSettled, useUnsaved } from '../../../kit/data/index.ts'
import {
  Button,
  CheckboxField,
  ColourField,
  confirmAction,
  FieldGrid,
  FieldGroup,
  FileButton,
  Hint,
  IconButton,
  List,
  NumberField,
  PaperFrame,
  Refusal,
  Row,
  Section,
  Select,
  SelectField,
  ServiceDownload,
  TextAreaField,
  TextField,
  Toolbar,
  useTell,
} from '../../../kit/ui/index.ts'
import { blobToBase64 } from '../../../lib/blobToBase64.ts'
import { announce } from '../../../lib/events.ts'
import { uuid } from '../../../lib/ids.ts'
import { recordsOf, textOf, type Fields } from '../../../lib/read.ts'
import { formatMoment } from '../../../lib/time.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { PREVIEW_POLICY, renderSiteTemplatePreview } from './preview.ts'
import {
  exportAddress,
  loadSiteTemplate,
  loadSiteTemplates,
  newSiteTemplate,
  readCopy,
  readItems,
  readSiteHours,
  saveSiteTemplate,
  SITE_CHOICES,
  SITE_SECTION_TYPES,
  SITE_TEMPLATE_BASES,
  siteSection,
  siteWords,
  writeCopy,
  writeItems,
  writeSiteHours,
  type SiteSection,
  type SiteTemplate,
  type StoredTemplate,
} from './template.ts'
import './site-templates.css'

interface SiteTemplatesProps {
  isShown: boolean
  isBlocked: boolean
  onBack: () => void
}

const WIDTHS = [
  { value: '100%', label: 'Desktop' },
  { value: '768px', label: 'Tablet' },
  { value: '390px', label: 'Phone layout' },
]

const GUIDANCE =
  'QV-compatible template editor within Web & App MockUps. Saves make immutable versions; export makes a ZIP that is imported, previewed and activated in the site admin under Design → Manage templates. Saved templates are private to their creator. Existing HTML prototypes remain separate. The preview here is a layout approximation: use the installed site’s preview before activation.'

const DISCARD = 'Discard unsaved template changes?'
const MOST_BYTES = 8 * 1024 * 1024
const TYPES = ['image/png', 'image/jpeg', 'image/webp']

/** Looks for hosted sites: their pages, colours and pictures, saved version by version. */
export function SiteTemplates({ isShown, isBlocked, onBack }: SiteTemplatesProps) {
  const { ask } = useStudio()
  const [template, setTemplate] = useState(() => newSiteTemplate())
  const [revision, setRevision] = useState(0)
  const [history, setHistory] = useState<StoredTemplate['history']>([])
  const [isDirty, setDirty] = useState(false)
  const [layout, setLayout] = useState('home')
  const [width, setWidth] = useState('100%')
  const [order, setOrder] = useState<readonly number[]>([])
  const tell = useTell(6500)
  const { run, busy, error } = useAction()
  const list = useLoad(['site templates'], loadSiteTemplates, { news: ['creatives'] })
  const unsaved = useUnsaved(isDirty && template, DISCARD)
  const sections = template.layouts[layout] ?? []
  /** By these an editor goes along with its section, so that the next press moves the same one. */
  const keys = order.length === sections.length ? order : sections.map((_, place) => place)
  usePanelAdapter(
    isShown
      ? {
          view: 'QV site templates',
          selected: {
            template_key: template.key,
            title: template.name,
            revision,
            base: template.base,
            layout,
          },
          draft: { sections: sections.map(({ heading }) => heading).join(' · ') },
          dirty: isDirty,
          loading: busy,
          guidance: GUIDANCE,
        }
      : {},
  )

  const edit = (change: (template: SiteTemplate) => SiteTemplate) => {
    setTemplate(change)
    setDirty(true)
  }
  const editSections = (change: (sections: readonly SiteSection[]) => readonly SiteSection[]) =>
    edit((now) => ({
      ...now,
      layouts: { ...now.layouts, [layout]: [...change(now.layouts[layout] ?? [])] },
    }))
  const open = (key: string, earlier?: number) => {
    if (!unsaved.mayDiscard()) return
    void run('open', async () => {
      const stored = await loadSiteTemplate(key, earlier)
      setTemplate(stored.document)
      setHistory(stored.history)
      setLayout('home')
      setDirty(earlier !== undefined)
      if (earlier === undefined) setRevision(stored.revision)
      else tell('Earlier layout loaded. Save to create a new revision.')
    })
  }
  const save = () =>
    void run('save', async () => {
      const saved = await unsaved.save(() => saveSiteTemplate(template, revision))
      // What was typed meanwhile stays.
      setTemplate((now) => {
        setDirty(now !== template)
        return now === template ? saved.document : now
      })
      setRevision(saved.revision)
      tell(saved.message)
      void list.reload()
      announce('quorvin:resource-changed', {
        targets: ['creatives'],
        event: { type: 'panel_refresh', panel: 'creatives' },
      })
      // It is saved, whatever becomes of this.
      const stored = await loadSiteTemplate(template.key).catch(() => null)
      if (stored) setHistory(stored.history)
    })
  const addGraphics = (files: readonly File[]) =>
    void run('graphics', async () => {
      if (files.length > 1 && files.some(({ size }) => size > MOST_BYTES))
        throw new Error('Each image must be under 8 MB.')
      if (files.some(({ size, type }) => size > MOST_BYTES || !TYPES.includes(type)))
        throw new Error('Choose a PNG, JPG or WebP image under 8 MB.')
      const added = await Promise.all(
        files.map(async (file) => {
          const ending = { 'image/png': 'png', 'image/webp': 'webp' }[file.type] ?? 'jpg'
          return [
            `assets/${uuid()}.${ending}`,
            { base64: await blobToBase64(file), alt: file.name },
          ]
        }),
      )
      edit((now) => ({ ...now, assets: { ...now.assets, ...Object.fromEntries(added) } }))
    })
  const style = <Name extends keyof SiteTemplate['style']>(
    name: Name,
    value: SiteTemplate['style'][Name],
  ) => edit((now) => ({ ...now, style: { ...now.style, [name]: value } }))
  const canExport = revision > 0 && !isDirty
  return (
    <section className="qv-site-templates" aria-label="QV site templates">
      <Toolbar>
        <Button tone="quiet" icon="back" onClick={() => unsaved.mayDiscard() && onBack()}>
          Mockups
        </Button>
        <Select
          aria-label="Saved design"
          options={[
            { value: '', label: 'Open a saved design…' },
            ...(list.data ?? []).map(({ template_key: value, name, revision: latest }) => ({
              value,
              label: `${name} · r${latest}`,
            })),
          ]}
          value=""
          disabled={busy}
          onChange={(key) => key && open(key)}
        />
        <Button
          tone="quiet"
          disabled={busy}
          onClick={() => {
            if (!unsaved.mayDiscard()) return
            setTemplate(newSiteTemplate())
            setRevision(0)
            setHistory([])
            setDirty(false)
            setLayout('home')
          }}
        >
          + New design
        </Button>
        <Select aria-label="Preview" options={WIDTHS} value={width} onChange={setWidth} />
        <Button tone="primary" icon="save" busy={busy} disabled={isBlocked} onClick={save}>
          Save
        </Button>
        {canExport ? (
          <ServiceDownload href={exportAddress(template.key)}>Export ZIP</ServiceDownload>
        ) : (
          <Button icon="download" disabled title="Save this design first">
            Export ZIP
          </Button>
        )}
      </Toolbar>
      <Section title="How this works" className="qv-section-quiet" named={false}>
        <Hint>
          Choose a layout, edit its sections and style, add images, then save and export. In your
          site’s admin, open Design → Manage templates to upload, preview and activate it. The
          export holds layouts, styles and the graphics that you have attached. What is on your site
          stays; layouts can create new draft pages.
        </Hint>
      </Section>
      <Refusal>{error}</Refusal>
      <div className="qv-site-template-columns">
        <div>
          <Preview template={template} layout={layout} width={width} />
          <Hint>Layout preview. Final rendering uses your installed site’s renderer.</Hint>
        </div>
        <div>
          <Section title="Design & layout" initiallyOpen>
            <FieldGrid>
              <TextField
                label="Name"
                maxLength={120}
                value={template.name}
                onChange={(name) => edit((now) => ({ ...now, name }))}
              />
              <SelectField
                label="Base"
                options={named(SITE_TEMPLATE_BASES)}
                value={template.base}
                onChange={(base) => {
                  if (!confirmAction(REPLACE)) return
                  const { layouts } = newSiteTemplate(base)
                  edit((now) => ({ ...now, base, layouts }))
                  setLayout('home')
                }}
              />
              <SelectField
                label="Page layout"
                options={named(Object.keys(template.layouts))}
                value={layout}
                onChange={setLayout}
              />
            </FieldGrid>
          </Section>
          <Section title="Colors & typography">
            <FieldGrid columns={2}>
              {(['primary', 'accent', 'background', 'text'] as const).map((name) => (
                <ColourField
                  key={name}
                  label={name}
                  value={template.style[name]}
                  onChange={(colour) => style(name, colour)}
                />
              ))}
              <SelectField
                label="Font"
                options={SITE_CHOICES.font}
                value={template.style.font}
                onChange={(font) => style('font', font)}
              />
              <NumberField
                label="Content width"
                min={800}
                max={1440}
                value={template.style.width}
                onChange={(next) => style('width', next ?? 1200)}
              />
              <NumberField
                label="Corner radius"
                min={0}
                max={24}
                value={template.style.radius}
                onChange={(next) => style('radius', next ?? 0)}
              />
              <SelectField
                label="Header"
                options={named(SITE_CHOICES.header)}
                value={template.style.header}
                onChange={(header) => style('header', header)}
              />
              <SelectField
                label="Footer"
                options={named(SITE_CHOICES.footer)}
                value={template.style.footer}
                onChange={(footer) => style('footer', footer)}
              />
            </FieldGrid>
          </Section>
          <Section title={`Sections (${sections.length})`}>
            {sections.map((section, place) => (
              <SectionEditor
                key={`${layout} ${keys[place]}`}
                section={section}
                place={place}
                isLast={place === sections.length - 1}
                assets={template.assets}
                onChange={(next) =>
                  editSections((all) => all.map((each, at) => (at === place ? next : each)))
                }
                onMove={(way) => {
                  setOrder(moved(keys, place, way))
                  editSections((all) => moved(all, place, way))
                }}
                onRemove={() => {
                  setOrder(keys.toSpliced(place, 1))
                  editSections((all) => all.toSpliced(place, 1))
                }}
              />
            ))}
            <Button
              size="small"
              onClick={() => {
                setOrder([...keys, Math.max(-1, ...keys) + 1])
                editSections((all) => [...all, siteSection('text', 'New section')])
              }}
            >
              + Add section
            </Button>
          </Section>
          <Section title={`Graphics (${Object.keys(template.assets).length})`}>
            <Toolbar>
              <FilesImagePicker
                label="Choose graphic from Quorvin Files"
                disabled={busy || isBlocked}
                onSelected={(file) => addGraphics([file])}
              />
              <FileButton accept={TYPES.join(',')} multiple disabled={busy} onFiles={addGraphics}>
                Add selected graphics
              </FileButton>
            </Toolbar>
            <Hint>
              Choose generated images from Quorvin Files, or upload your selected Brand Kit
              graphics. Only attached assets enter the exported ZIP.
            </Hint>
            <List>
              {Object.entries(template.assets).map(([key, { alt }]) => (
                <Row
                  key={key}
                  title={alt}
                  actions={
                    <IconButton
                      icon="delete"
                      label={`Remove ${alt}`}
                      onClick={() =>
                        edit((now) => {
                          const { [key]: _gone, ...assets } = now.assets
                          return { ...now, assets }
                        })
                      }
                    />
                  }
                />
              ))}
            </List>
          </Section>
          <Section title={`Revisions (${history.length})`}>
            <List>
              {history.map(({ revision: each, created_at: time }) => (
                <Row
                  key={each}
                  title={`Revision ${each}`}
                  note={formatMoment(time)}
                  onOpen={busy ? undefined : () => open(template.key, each)}
                />
              ))}
            </List>
          </Section>
          <Button
            tone="quiet"
            icon="sparkles"
            onClick={() =>
              ask(
                `Help refine my QV site template “${template.name}”, based on ${template.base}, layout ${layout}. Current sections: ${sections.map(({ heading }) => heading).join(', ')}. Suggest concise copy, imagery and layout changes compatible with native QV sections. Do not replace my HTML prototypes or claim you saved this template.`,
              )
            }
          >
            Plan with Quorvin
          </Button>
        </div>
      </div>
    </section>
  )
}

const named = <Key extends string>(keys: readonly Key[]) =>
  keys.map((value) => ({ value, label: siteWords(value) }))

const moved = <Item,>(all: readonly Item[], place: number, way: 1 | -1): Item[] =>
  all.toSpliced(place, 1).toSpliced(place + way, 0, all[place]!)

const REPLACE = 'Replace these page layouts with the selected base? Saved revisions stay available.'

/** Follows when typing rests: its pictures are heavy. */
const Preview = memo(function Preview(props: {
  template: SiteTemplate
  layout: string
  width: string
}) {
  const { layout, width } = props
  const template = useSettled(props.template, 400)
  const html = useMemo(() => renderSiteTemplatePreview(template, layout), [template, layout])
  return (
    <PaperFrame
      title="Template layout preview"
      className="qv-site-template-preview"
      style={{ width }}
      policy={PREVIEW_POLICY}
      html={html}
    />
  )
})

interface SectionEditorProps {
  section: SiteSection
  place: number
  isLast: boolean
  assets: SiteTemplate['assets']
  onChange: (section: SiteSection) => void
  onMove: (way: 1 | -1) => void
  onRemove: () => void
}

const LISTS = ['services_grid', 'faq', 'testimonials']

function SectionEditor(props: SectionEditorProps) {
  const { section, place, isLast, assets, onChange, onMove, onRemove } = props
  const { section_type: type, heading, settings } = section
  const set = (changes: Fields) => onChange({ ...section, settings: { ...settings, ...changes } })
  const setting = (name: string) => ({
    value: textOf(settings[name]),
    onChange: (value: string) => set({ [name]: value }),
  })
  const images = recordsOf(settings['images'])
  return (
    <Section title={`${place + 1}. ${heading || siteWords(type)}`} mountOnOpen named={false}>
      <FieldGrid>
        <SelectField
          label="Section"
          options={named(SITE_SECTION_TYPES)}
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
          value={readCopy(section.content_html)}
          onChange={(copy) => onChange({ ...section, content_html: writeCopy(copy) })}
        />
        <TextField label="Button label" {...setting('button_label')} />
        <TextField label="Button destination" {...setting('button_url')} />
        <SelectField
          label="Image"
          options={[
            { value: '', label: 'None' },
            ...Object.entries(assets).map(([value, { alt }]) => ({ value, label: alt })),
          ]}
          value={textOf(settings['image_url'])}
          onChange={(key) =>
            set({
              image_url: key,
              ...(type === 'hero' && { background_image: key, background_type: 'image_overlay' }),
            })
          }
        />
        <TextField label="Image description" {...setting('image_alt')} />
        {LISTS.includes(type) && (
          <LinesField
            label="Items (one per line: heading | description)"
            value={readItems(settings)}
            onLeave={(typed) => set({ items: writeItems(type, typed) })}
          />
        )}
        {type === 'hours' && (
          <LinesField
            label="Hours (day | opening hours)"
            value={readSiteHours(settings)}
            onLeave={(typed) => set({ hours: writeSiteHours(typed) })}
          />
        )}
        {type === 'map' && <TextField label="Google Maps embed URL" {...setting('map_url')} />}
        {type === 'gallery' && (
          <FieldGroup label="Gallery images">
            {Object.entries(assets).map(([key, { alt }]) => (
              <CheckboxField
                key={key}
                label={alt}
                value={images.some(({ url }) => url === key)}
                onChange={(isOn) =>
                  set({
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
        <Button size="small" disabled={place === 0} title="Move up" onClick={() => onMove(-1)}>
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
  onLeave: (typed: string) => void
}

/** Keeps its lines as they are typed until it is left: half a line is none yet. */
function LinesField({ label, value, onLeave }: LinesFieldProps) {
  const [typed, setTyped] = useState<string | null>(null)
  return (
    <TextAreaField
      label={label}
      rows={4}
      value={typed ?? value}
      onChange={setTyped}
      onBlur={() => {
        if (typed !== null) onLeave(typed)
        setTyped(null)
      }}
    />
  )
}
