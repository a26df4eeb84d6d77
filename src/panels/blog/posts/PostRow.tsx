import { memo } from 'react'
import {
  Badge,
  HintText,
  ImageProgress,
  NewTabLink,
  RecordActions,
  ActionError,
  Row,
} from '../../../kit/ui/index.ts'
import { UiIcon } from '../../../kit/icons/index.ts'
import {
  canPublishBlogPost,
  formatPostDate,
  getBlogPostStatus,
  getPostTitle,
  type BlogPost,
} from '../blog.ts'
import type { PostAction } from './postActions.ts'

interface PostRowProps {
  post: BlogPost
  /** Whether the buttons are disabled, because an action is running for any post in the list. */
  disabled: boolean
  /** The action that is running for this post, if any. */
  runningAction: PostAction | null
  error: string | null
  onPreview: (postId: number | string) => void
  onAction: (post: BlogPost, action: PostAction) => void
}

export const PostRow = memo(function PostRow(props: PostRowProps) {
  const { post, disabled, runningAction, error, onPreview, onAction } = props
  const { id, keywords, wp_post_url: address } = post
  const status = runningAction === 'Generate' ? 'generating' : post.status
  const title = getPostTitle(post)
  const hasContent = post.generated_content !== ''
  const openPreview = hasContent ? () => onPreview(id) : undefined
  const getPostActionProps = (action: PostAction) => ({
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
          {keywords && <HintText as="span">{keywords}</HintText>}
        </>
      }
      onOpen={openPreview}
      actions={
        <>
          <RecordActions
            name={title}
            actions={[
              openPreview !== undefined && {
                icon: 'view',
                label: 'Preview',
                onSelect: openPreview,
              },
              !hasContent &&
                ['pending', 'failed'].includes(status) && {
                  icon: 'bolt',
                  label: 'Generate content',
                  ...getPostActionProps('Generate'),
                },
              canPublishBlogPost(post) && {
                icon: 'upload',
                label: 'Publish to WordPress',
                ...getPostActionProps('Publish'),
              },
              status !== 'published' && {
                icon: 'delete',
                label: 'Delete',
                tone: 'danger',
                busy: runningAction === 'Delete',
                ...getPostActionProps('Delete'),
              },
            ]}
          />
          {address && (
            <NewTabLink
              className="qv-icon-action"
              href={address}
              title="View on site"
              aria-label="View on site"
            >
              <UiIcon name="external" />
            </NewTabLink>
          )}
        </>
      }
      below={
        runningAction ? (
          <ImageProgress label={`${runningAction}…`} note="Updating this article…" />
        ) : (
          error && <ActionError>{error}</ActionError>
        )
      }
    />
  )
})

/** Shows the post's status as text, for example "PENDING", in the color of this status. */
export const PostStatusBadge = ({ status }: Pick<BlogPost, 'status'>) =>
  status && <Badge tone={getBlogPostStatus({ status }).tone}>{status.toUpperCase()}</Badge>
