import { memo, useMemo, useState } from 'react'
import { FilesImagePicker } from '../../../files/index.ts'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useLoad, useDebouncedValue } from '../../../kit/data/index.ts'
import {
  Button,
  ColorField,
  confirmAction,
  FieldGrid,
  SelectFilesButton,
  HintText,
  IconButton,
  List,
  NumberField,
  HtmlDocumentFrame,
  ActionError,
  Row,
  Section,
  Select,
  SelectField,
  ServiceDownload,
  TextField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { formatDateTime } from '../../../lib/time.ts'
import { SaveButton } from '../../kit/SaveButton.tsx'
import { useStudio } from '../../panel/useStudio.ts'
import { GRAPHIC_TYPES } from './graphics.ts'
import { PREVIEW_POLICY, renderSiteTemplatePreview } from './preview.ts'
import {
  getSiteTemplateExportUrl,
  loadSiteTemplates,
  toSelectOptions,
  SITE_CHOICES,
  SITE_TEMPLATE_BASES,
  type SiteTemplate,
} from './template.ts'
import { SiteSectionsEditor } from './SiteSectionsEditor.tsx'
import { useSiteTemplateEditor, type SiteTemplateEditorState } from './useSiteTemplateEditor.ts'
import './site-templates.css'

interface SiteTemplatesProps {
  isShown: boolean
  /** Whether templates can't be saved, because designs or brand kits have unsaved changes. */
  isBlockedByUnsavedChanges: boolean
  onBack: () => void
}

const WIDTHS = [
  { value: '100%', label: 'Desktop' },
  { value: '768px', label: 'Tablet' },
  { value: '390px', label: 'Phone layout' },
]

const GUIDANCE =
  'QV-compatible template editor within Web & App MockUps. Saves make immutable versions; export makes a ZIP that is imported, previewed and activated in the site admin under Design → Manage templates. Saved templates are private to their creator. Existing HTML prototypes remain separate. The preview here is a layout approximation: use the installed site’s preview before activation.'

/**
 * Editor for the templates of hosted websites, with their pages, colors and pictures. Each save
 * creates a new version. Some labels call a template a design.
 */
export function SiteTemplateEditor({
  isShown,
  isBlockedByUnsavedChanges,
  onBack,
}: SiteTemplatesProps) {
  const { prefillChat } = useStudio()
  const templateEditor = useSiteTemplateEditor(isShown)
  const { template, latestRevision, history, pageKey, isDirty, busy, editTemplate } = templateEditor
  const [width, setWidth] = useState('100%')
  const list = useLoad(['site templates'], loadSiteTemplates, { reloadOn: ['creatives'] })
  const sections = template.layouts[pageKey] ?? []
  usePanelAdapter(
    isShown
      ? {
          view: 'QV site templates',
          selected: {
            template_key: template.key,
            title: template.name,
            revision: latestRevision,
            base: template.base,
            layout: pageKey,
          },
          draft: { sections: sections.map(({ heading }) => heading).join(' · ') },
          dirty: isDirty,
          loading: busy,
          guidance: GUIDANCE,
        }
      : {},
  )

  const canExport = latestRevision > 0 && !isDirty
  return (
    <section className="qv-site-templates" aria-label="QV site templates">
      <Toolbar>
        <Button tone="quiet" icon="back" onClick={() => templateEditor.confirmDiscard(onBack)}>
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
          onChange={(key) => key && templateEditor.openTemplate(key)}
        />
        <Button tone="quiet" disabled={busy} onClick={templateEditor.startNewTemplate}>
          + New design
        </Button>
        <Select aria-label="Preview" options={WIDTHS} value={width} onChange={setWidth} />
        <SaveButton
          icon="save"
          busy={busy}
          disabled={isBlockedByUnsavedChanges}
          onClick={templateEditor.save}
        >
          Save
        </SaveButton>
        {canExport ? (
          <ServiceDownload href={getSiteTemplateExportUrl(template.key)}>
            Export ZIP
          </ServiceDownload>
        ) : (
          <Button icon="download" disabled title="Save this design first">
            Export ZIP
          </Button>
        )}
      </Toolbar>
      <Section title="How this works" className="qv-section-quiet" hidesTitleFromAssistant>
        <HintText>
          Choose a layout, edit its sections and style, add images, then save and export. In your
          site’s admin, open Design → Manage templates to upload, preview and activate it. The
          export includes layouts, styles and any graphics you attached. Nothing on your site is
          removed; layouts can create new draft pages.
        </HintText>
      </Section>
      <ActionError>{templateEditor.error}</ActionError>
      <div className="qv-site-template-columns">
        <div>
          <Preview template={template} pageKey={pageKey} width={width} />
          <HintText>Layout preview. Final rendering uses your installed site’s renderer.</HintText>
        </div>
        <div inert={templateEditor.isOpening}>
          <Section title="Design & layout" initiallyOpen>
            <FieldGrid>
              <TextField
                label="Name"
                maxLength={120}
                value={template.name}
                onChange={(name) => editTemplate((current) => ({ ...current, name }))}
              />
              <SelectField
                label="Base"
                options={toSelectOptions(SITE_TEMPLATE_BASES)}
                value={template.base}
                onChange={(base) => {
                  if (confirmAction(REPLACE_QUESTION)) templateEditor.replaceBase(base)
                }}
              />
              <SelectField
                label="Page layout"
                options={toSelectOptions(Object.keys(template.layouts))}
                value={pageKey}
                onChange={templateEditor.showPage}
              />
            </FieldGrid>
          </Section>
          <SiteStyleSection templateEditor={templateEditor} />
          <Section title={`Sections (${sections.length})`}>
            <SiteSectionsEditor
              key={`${template.key} ${pageKey}`}
              templateEditor={templateEditor}
            />
          </Section>
          <SiteGraphicsSection
            templateEditor={templateEditor}
            isBlockedByUnsavedChanges={isBlockedByUnsavedChanges}
          />
          <Section title={`Revisions (${history.length})`}>
            <List>
              {history.map(({ revision: each, created_at: time }) => (
                <Row
                  key={each}
                  title={`Revision ${each}`}
                  note={formatDateTime(time)}
                  onOpen={busy ? undefined : () => templateEditor.openEarlierVersion(each)}
                />
              ))}
            </List>
          </Section>
          <Button
            tone="quiet"
            icon="sparkles"
            onClick={() =>
              prefillChat(
                `Help refine my QV site template “${template.name}”, based on ${template.base}, layout ${pageKey}. Current sections: ${sections.map(({ heading }) => heading).join(', ')}. Suggest concise copy, imagery and layout changes compatible with native QV sections. Do not replace my HTML prototypes or claim you saved this template.`,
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

const REPLACE_QUESTION =
  'Replace these page layouts with the selected base? Saved revisions stay available.'

function SiteStyleSection({ templateEditor }: { templateEditor: SiteTemplateEditorState }) {
  const { style } = templateEditor.template
  const setStyle = <Name extends keyof SiteTemplate['style']>(
    name: Name,
    value: SiteTemplate['style'][Name],
  ) =>
    templateEditor.editTemplate((current) => ({
      ...current,
      style: { ...current.style, [name]: value },
    }))
  return (
    <Section title="Colors & typography">
      <FieldGrid columns={2}>
        {(['primary', 'accent', 'background', 'text'] as const).map((name) => (
          <ColorField
            key={name}
            label={name}
            value={style[name]}
            onChange={(color) => setStyle(name, color)}
          />
        ))}
        <SelectField
          label="Font"
          options={SITE_CHOICES.font}
          value={style.font}
          onChange={(font) => setStyle('font', font)}
        />
        <NumberField
          label="Content width"
          min={800}
          max={1440}
          valueIfEmpty={1200}
          value={style.width}
          onChange={(next) => setStyle('width', next)}
        />
        <NumberField
          label="Corner radius"
          min={0}
          max={24}
          valueIfEmpty={0}
          value={style.radius}
          onChange={(next) => setStyle('radius', next)}
        />
        <SelectField
          label="Header"
          options={toSelectOptions(SITE_CHOICES.header)}
          value={style.header}
          onChange={(header) => setStyle('header', header)}
        />
        <SelectField
          label="Footer"
          options={toSelectOptions(SITE_CHOICES.footer)}
          value={style.footer}
          onChange={(footer) => setStyle('footer', footer)}
        />
      </FieldGrid>
    </Section>
  )
}

interface SiteGraphicsSectionProps {
  templateEditor: SiteTemplateEditorState
  isBlockedByUnsavedChanges: boolean
}

/** The pictures that are exported with the site template. */
function SiteGraphicsSection({
  templateEditor,
  isBlockedByUnsavedChanges,
}: SiteGraphicsSectionProps) {
  const { busy, editTemplate, addGraphics } = templateEditor
  const { assets } = templateEditor.template
  const removeGraphic = (key: string) =>
    editTemplate((current) => {
      const { [key]: _removed, ...otherAssets } = current.assets
      return { ...current, assets: otherAssets }
    })
  return (
    <Section title={`Graphics (${Object.keys(assets).length})`}>
      <Toolbar>
        <FilesImagePicker
          label="Choose graphic from Quorvin Files"
          disabled={busy || isBlockedByUnsavedChanges}
          onSelected={(file) => addGraphics([file])}
        />
        <SelectFilesButton
          accept={GRAPHIC_TYPES.join(',')}
          multiple
          disabled={busy}
          onFiles={addGraphics}
        >
          Add selected graphics
        </SelectFilesButton>
      </Toolbar>
      <HintText>
        Choose generated images from Quorvin Files, or upload your selected Brand Kit graphics. Only
        attached assets enter the exported ZIP.
      </HintText>
      <List>
        {Object.entries(assets).map(([key, { alt }]) => (
          <Row
            key={key}
            title={alt}
            actions={
              <IconButton
                icon="delete"
                label={`Remove ${alt}`}
                onClick={() => removeGraphic(key)}
              />
            }
          />
        ))}
      </List>
    </Section>
  )
}

/**
 * Preview of the displayed page of a site template. It only re-renders after a pause in typing,
 * because the pictures of the template are large.
 */
const Preview = memo(function Preview(props: {
  template: SiteTemplate
  pageKey: string
  width: string
}) {
  const { pageKey, width } = props
  const template = useDebouncedValue(props.template, 400)
  const html = useMemo(() => renderSiteTemplatePreview(template, pageKey), [template, pageKey])
  return (
    <HtmlDocumentFrame
      title="Template layout preview"
      className="qv-site-template-preview"
      style={{ width }}
      policy={PREVIEW_POLICY}
      html={html}
    />
  )
})
