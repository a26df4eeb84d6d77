import { memo } from 'react'
import {
  Badge,
  Hint,
  ImageProgress,
  OutsideLink,
  RecordActions,
  Refusal,
  Row,
} from '../../../kit/ui/index.ts'
import { UiIcon } from '../../../kit/icons/index.ts'
import {
  canPublishBlogPost,
  formatPostDate,
  postStatus,
  postTitle,
  type BlogPost,
} from '../records.ts'
import type { PostAction } from './posts.ts'

interface PostRowProps {
  post: BlogPost
  /** An action is running for one of the posts. */
  disabled: boolean
  /** The action that is running for this post. */
  working: PostAction | null
  error: string | null
  onPreview: (postId: number | string) => void
  onAction: (post: BlogPost, action: PostAction) => void
}

export const PostRow = memo(function PostRow(props: PostRowProps) {
  const { post, disabled, working, error, onPreview, onAction } = props
  const { id, keywords, wp_post_url: address } = post
  const status = working === 'Generate' ? 'generating' : post.status
  const title = postTitle(post)
  const isWritten = post.generated_content !== ''
  const read = isWritten ? () => onPreview(id) : undefined
  const button = (action: PostAction) => ({
    disabled,
    onSelect: () => onAction(post, action),
  })
  return (
    <Row
      className="qv-blog-post"
      data-qv-record={`post ${id}`}
      title={title}
      note={
        <>
          <span>{formatPostDate(post.scheduled_date)}</span>
          <PostStatusBadge status={status} />
          {post.requires_review && (
            <span className="qv-blog-review" title="Requires review">
              <UiIcon name="warning" />
              <span className="qv-hidden-text">Requires review</span>
            </span>
          )}
          {keywords && <Hint as="span">{keywords}</Hint>}
        </>
      }
      onOpen={read}
      actions={
        <>
          <RecordActions
            name={title}
            actions={[
              read !== undefined && { icon: 'view', label: 'Preview', onSelect: read },
              !isWritten &&
                ['pending', 'failed'].includes(status) && {
                  icon: 'bolt',
                  label: 'Generate content',
                  ...button('Generate'),
                },
              canPublishBlogPost(post) && {
                icon: 'upload',
                label: 'Publish to WordPress',
                ...button('Publish'),
              },
              status !== 'published' && {
                icon: 'delete',
                label: 'Delete',
                tone: 'danger',
                busy: working === 'Delete',
                ...button('Delete'),
              },
            ]}
          />
          {address && (
            <OutsideLink
              className="qv-icon-action"
              href={address}
              title="View on site"
              aria-label="View on site"
            >
              <UiIcon name="external" />
            </OutsideLink>
          )}
        </>
      }
      below={
        working ? (
          <ImageProgress label={`${working}…`} note="Updating this article…" />
        ) : (
          error && <Refusal>{error}</Refusal>
        )
      }
    />
  )
})

/** Shows the status as returned by the service, in its usual color. */
export const PostStatusBadge = ({ status }: Pick<BlogPost, 'status'>) =>
  status && (
    <Badge pill tone={postStatus({ status }).tone}>
      {status.toUpperCase()}
    </Badge>
  )
