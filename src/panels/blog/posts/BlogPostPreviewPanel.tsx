import { emitResourceChanged, usePanelAdapter } from '../../../kit/context/index.ts'
import {
  useActionRunner,
  usePoll,
  useLoadRecord,
  useFailureAlertAfterLeaving,
} from '../../../kit/data/index.ts'
import type { OwnHost, PanelProps } from '../../../kit/panels/index.ts'
import {
  Button,
  EmptyState,
  IconButton,
  SanitizedHtml,
  Notice,
  PanelFrame,
  RecordOrStatus,
  ActionError,
  Section,
} from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { EditorialProgress } from '../../../publishing/index.ts'
import { canPublishBlogPost, formatPostDate, getPostTitle, type BlogPost } from '../blog.ts'
import { sanitizePreviewHtml } from './article.ts'
import { PostStatusBadge } from './PostRow.tsx'
import { publishBlogPost } from './postActions.ts'
import { loadPostPreview } from './posts.ts'
import '../blog.css'

interface BlogPostPreviewPanelProps extends PanelProps {
  host: OwnHost<'blog_preview'>
  postId: number | string | null
}

/** Preview of a blog post, with a button to publish it. */
export default function BlogPostPreviewPanel(props: BlogPostPreviewPanelProps) {
  const { host, postId, ...frame } = props
  const load = useLoadRecord(
    ['blog post', postId],
    (signal) => loadPostPreview(postId ?? 0, signal),
    {
      enabled: postId !== null,
      reloadOn: ['websites'],
    },
  )
  const action = useActionRunner()
  const alertIfLeft = useFailureAlertAfterLeaving()
  const post = load.data
  usePanelAdapter({
    view: 'post_preview',
    selected: { post_id: post?.id },
    loading: load.loading,
    dirty: action.busy,
  })
  // While the service generates the post, check every 15 seconds whether it is finished.
  usePoll(() => load.refreshInBackground(), {
    everyMs: 15_000,
    enabled: post?.status === 'generating',
  })

  const publishPreviewedPost = async (previewedPost: BlogPost) => {
    const isPublished = await action.run('publish', async () => {
      const { content_hash } = previewedPost
      try {
        await publishBlogPost(previewedPost, content_hash ? { content_hash } : {})
      } catch (failure) {
        // Reload the post first, so that its status and version are up to date when the error
        // appears.
        await load.reload()
        alertIfLeft(
          `“${getPostTitle(previewedPost)}” could not be published. ${getErrorMessage(failure)}`,
        )
        throw failure
      }
    })
    // Also reload the lists after a failure, because the post's status may have changed.
    emitResourceChanged(['websites'])
    if (isPublished) host.goBack()
  }

  return (
    <PanelFrame
      {...frame}
      toolGroup="publishing"
      icon="view"
      title={(post && getPostTitle(post)) || 'Preview'}
      label="Post preview"
      scrollKey={`post ${postId}`}
      note={
        post &&
        [post.site_name, `Scheduled: ${formatPostDate(post.scheduled_date)}`]
          .filter(Boolean)
          .join(' · ')
      }
      noteLabel="Panel details"
      closeLabel="Close"
      footer={
        post && (
          <PublishFooter
            post={post}
            isPublishing={action.busy}
            error={action.error}
            onPublish={() => void publishPreviewedPost(post)}
            onClose={frame.onClose}
          />
        )
      }
    >
      <RecordOrStatus loadState={load}>
        {(shown) => <BlogPostArticle post={shown} />}
      </RecordOrStatus>
    </PanelFrame>
  )
}

interface PublishFooterProps {
  post: BlogPost
  isPublishing: boolean
  /** Why the post couldn't be published. */
  error: string | null
  onPublish: () => void
  onClose: () => void
}

function PublishFooter({ post, isPublishing, error, onPublish, onClose }: PublishFooterProps) {
  const idleLabel = post.status === 'failed' ? 'Retry publishing' : 'Publish now'
  return (
    <div className="qv-blog-publish">
      <EditorialProgress
        isActive={isPublishing}
        label="Publishing article and image to WordPress…"
      />
      {/* Don't show the same error twice: after a failed action, the reloaded post often contains its
          error message, too. */}
      {post.error_message && post.error_message !== error && !isPublishing && (
        <Notice tone="error">{post.error_message}</Notice>
      )}
      <ActionError>{error}</ActionError>
      <div>
        <PostStatusBadge status={post.status} />
        {canPublishBlogPost(post) && (
          <Button tone="primary" icon="upload" busy={isPublishing} onClick={onPublish}>
            {isPublishing ? 'Publishing…' : idleLabel}
          </Button>
        )}
        <IconButton icon="close" label="Close" disabled={isPublishing} onClick={onClose} />
      </div>
    </div>
  )
}

function BlogPostArticle({ post }: { post: BlogPost }) {
  const { review_flags: flags, generated_excerpt: excerpt, generated_content: content } = post
  return (
    <article className="qv-blog-article">
      {flags.length > 0 && (
        <Notice tone="warning">
          <strong>Details to check</strong>
          <ul>
            {flags.map((flag) => (
              <li key={flag}>{flag}</li>
            ))}
          </ul>
        </Notice>
      )}
      {excerpt && (
        <Section title="Excerpt" isCollapsedOnPhone toolGroup="pub">
          <blockquote className="qv-blog-excerpt">
            <small>Excerpt</small>
            <p>{excerpt}</p>
          </blockquote>
        </Section>
      )}
      <SanitizedHtml className="qv-blog-body" html={content} sanitize={sanitizePreviewHtml}>
        <EmptyState icon="file" title="Content not yet generated." />
      </SanitizedHtml>
    </article>
  )
}
