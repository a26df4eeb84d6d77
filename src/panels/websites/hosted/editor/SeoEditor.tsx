import { useConfirmLeave } from '../../../../kit/context/index.ts'
import {
  patchLatestRecord,
  useForm,
  useLoadRecord,
  useReloadWithRefreshGroup,
} from '../../../../kit/data/index.ts'
import {
  CheckboxField,
  FieldGrid,
  FormFooter,
  RecordOrStatus,
  TextAreaField,
  TextField,
} from '../../../../kit/ui/index.ts'
import {
  toObjectOrEmpty,
  flag,
  object,
  text,
  type Fields,
  type Read,
} from '../../../../lib/read.ts'
import {
  ignoreResponseData,
  waitAtMostOneSecond,
  type SiteConnection,
} from '../createSiteConnection.ts'
import './editor.css'

const readValues = object({
  seo_title: text,
  meta_description: text,
  canonical: text,
  og_image: text,
  author_name: text,
  author_url: text,
  noindex: flag,
})
type SeoValues = Read<typeof readValues>

interface SeoRecord {
  /**
   * Fields of the record that the form doesn't edit. They are sent back unchanged when the user
   * saves.
   */
  otherFields: Fields
  values: SeoValues
}

function readSeoRecord(data: unknown): SeoRecord | undefined {
  const {
    // The site sets these three fields itself, so they aren't sent back.
    content_hash: _hash,
    created_at: _created,
    updated_at: _updated,
    values,
    ...otherFields
  } = toObjectOrEmpty(toObjectOrEmpty(data)['record'])
  const seoValues = values === undefined ? undefined : readValues(values)
  return seoValues && { otherFields, values: seoValues }
}

interface SeoEditorProps {
  siteId: number
  connection: SiteConnection
  /** Together with `id`, identifies the page, article or event. */
  kind: string
  id: number
  toast: (text: string) => void
  onClose: () => void
}

/** Edits how a page, article or event appears in search engines. */
export function SeoEditor(props: SeoEditorProps) {
  const { siteId, connection, kind, id } = props
  const load = useLoadRecord(
    ['hosted-seo', siteId, kind, id],
    (signal) => connection.read('seo_detail', readSeoRecord, { kind, id }, signal),
    { reloadOn: ['websites'] },
  )
  useReloadWithRefreshGroup(connection.refreshes, load)
  return (
    <RecordOrStatus loadState={load}>{(seo) => <SeoForm {...props} {...seo} />}</RecordOrStatus>
  )
}

function SeoForm(props: SeoEditorProps & SeoRecord) {
  const { connection, kind, id, values, toast, onClose } = props
  const confirmCancel = useConfirmLeave('Discard unsaved changes?')
  const form = useForm(
    values,
    async (_, changed) => {
      const savedValues = await patchLatestRecord({
        loadLatest: () => connection.read('seo_detail', readSeoRecord, { kind, id }),
        changes: (latest) => ({ values: { ...latest.values, ...changed } }),
        save: async ({ otherFields, values: newValues }) => {
          await connection.changeContent(
            'seo.save',
            { ...otherFields, values: newValues },
            ignoreResponseData,
          )
          return newValues
        },
      })
      await waitAtMostOneSecond(connection.refreshes.run())
      toast('Saved and verified on your site.')
      return savedValues
    },
    { onSaved: onClose },
  )
  return (
    <form className="qv-site-editor" aria-label="Edit SEO settings" onSubmit={form.submit}>
      <FieldGrid columns={2}>
        <TextField label="Search title" className="qv-field-wide" {...form.field('seo_title')} />
        <TextAreaField
          label="Search description"
          className="qv-field-wide"
          rows={2}
          {...form.field('meta_description')}
        />
        <TextField label="Canonical URL" {...form.field('canonical')} />
        <TextField label="Sharing image URL" {...form.field('og_image')} />
        <TextField label="Author name" {...form.field('author_name')} />
        <TextField label="Author URL" {...form.field('author_url')} />
      </FieldGrid>
      <CheckboxField label="Exclude from search indexing" {...form.field('noindex')} />
      <FormFooter
        form={form}
        saveLabel="Save changes"
        onCancel={onClose}
        confirmCancel={confirmCancel}
      />
    </form>
  )
}
