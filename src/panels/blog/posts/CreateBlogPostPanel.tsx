import { use, useState } from 'react'
import {
  emitResourceChanged,
  UnsavedInputContext,
  usePanelAdapter,
} from '../../../kit/context/index.ts'
import { useForm } from '../../../kit/data/index.ts'
import type { OwnHost, PanelProps } from '../../../kit/panels/index.ts'
import {
  FormFooter,
  HintText,
  ImageProgress,
  Notice,
  NumberField,
  PanelFrame,
  Section,
  TextAreaField,
  TextField,
} from '../../../kit/ui/index.ts'
import { emitAppEvent } from '../../../lib/events.ts'
import { formatLocalIsoDate } from '../../../lib/time.ts'
import { FeaturedImageChooser } from '../../../publishing/index.ts'
import { createBlogPost, type NewPost } from './posts.ts'

interface CreateBlogPostPanelProps extends PanelProps {
  host: OwnHost<'blog_add_post'>
  siteId: number | string | null
  siteName: string | null
  /**
   * Whether "Back" leads to the list of this site's posts. Otherwise, it leads to the Blog Manager.
   */
  returnsToSitePosts: boolean
}

export default function CreateBlogPostPanel(props: CreateBlogPostPanelProps) {
  const { host, siteId, siteName, returnsToSitePosts, ...frame } = props
  return (
    <PanelFrame
      {...frame}
      toolGroup="publishing"
      icon="add"
      title="Create a blog post"
      note={siteName}
      noteLabel="Panel details"
      closeLabel="Close"
    >
      {siteId === null ? (
        <Notice tone="error">No site selected.</Notice>
      ) : (
        <CreateBlogPostForm
          key={siteId}
          siteId={siteId}
          returnsToSitePosts={returnsToSitePosts}
          onSaved={() => host.goBack()}
          onCancel={frame.onClose}
        />
      )}
    </PanelFrame>
  )
}

const createEmptyBlogPost = (): NewPost => ({
  scheduled_date: formatLocalIsoDate(new Date()),
  topic: '',
  keywords: '',
  notes: '',
  word_count: 500,
  image: { ready: true },
})

interface PostFormProps {
  siteId: number | string
  returnsToSitePosts: boolean
  onSaved: () => void
  onCancel: () => void
}

function CreateBlogPostForm({ siteId, returnsToSitePosts, onSaved, onCancel }: PostFormProps) {
  const [initialPost] = useState(createEmptyBlogPost)
  const [isImageBusy, setImageBusy] = useState(false)
  /**
   * Number of posts that were created. Used as the key of the image chooser, so that each new post
   * starts without an image.
   */
  const [createdCount, setCreatedCount] = useState(0)
  const unsavedInput = use(UnsavedInputContext)
  const form = useForm(
    initialPost,
    async (post) => {
      await createBlogPost(siteId, post)
      emitResourceChanged(['websites'])
      // The panel that the user returns to shows a toast with an "Open" button. In the list of the
      // site's posts, it searches for the topic. In the blog manager, it opens the site's posts.
      emitAppEvent('quorvin:record-made', {
        resource: returnsToSitePosts ? 'blog_posts' : 'websites',
        id: Number(siteId),
        name: post.topic.trim(),
      })
      return createEmptyBlogPost()
    },
    {
      createsRecord: true,
      onSaved() {
        // The post has been created, so the unused image options no longer count as unsaved input.
        unsavedInput.discardUnsaved()
        setCreatedCount((count) => count + 1)
        onSaved()
      },
      checks: { scheduled_date: 'Choose a scheduled date.', topic: 'Topic is required.' },
      // If the form stays open past midnight, its default date changes to the new day.
      today: 'scheduled_date',
    },
  )
  const { field, values, saving } = form
  const isReady = values.image.ready && !isImageBusy
  usePanelAdapter({ view: 'new_post', dirty: isImageBusy })
  return (
    <form noValidate onSubmit={form.submit}>
      <TextField
        label="Scheduled Date"
        type="date"
        required
        autoFocus
        className="qv-website-picker"
        {...field('scheduled_date')}
        assistantFieldName="form.scheduled_date"
      />
      <TextField
        label="Topic / Title"
        required
        placeholder="10 SEO Tips for Small Businesses"
        {...field('topic')}
        assistantFieldName="form.topic"
      />
      <Section title="Article instructions & length">
        <TextField
          label="Target Keywords"
          placeholder="SEO, small business, marketing"
          {...field('keywords')}
          assistantFieldName="form.keywords"
        />
        <TextAreaField
          label="Notes / Instructions"
          rows={3}
          placeholder="Who is this for? Include key facts, tone, points to cover, and anything to avoid."
          {...field('notes')}
          assistantFieldName="form.notes"
        />
        <NumberField
          label="Word Count"
          help="Usually 100 to 5,000"
          step={50}
          reportsOnBlur
          valueIfEmpty={500}
          {...field('word_count')}
          assistantFieldName="form.word_count"
        />
      </Section>
      <Section title="Featured image" mountOnOpen>
        <FeaturedImageChooser
          key={createdCount}
          siteId={siteId}
          purpose="post"
          context={`${values.topic}\n${values.notes}`}
          disabled={saving}
          image={values.image.file}
          onChange={field('image').onChange}
          onBusyChange={setImageBusy}
        />
      </Section>
      {saving && <ImageProgress label="Saving your blog post…" />}
      <FormFooter form={form} saveLabel="Schedule Post" canSave={isReady} onCancel={onCancel}>
        {!isReady && (
          <HintText>Prepare and review the selected image before scheduling the post.</HintText>
        )}
      </FormFooter>
    </form>
  )
}
