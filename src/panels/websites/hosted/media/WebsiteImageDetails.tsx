import { useVersionedForm } from '../../../../kit/data/index.ts'
import {
  Button,
  InlineConfirmation,
  DetailList,
  HintText,
  NewTabLink,
  ActionError,
  Section,
  TextAreaField,
  Toolbar,
  useToast,
  PanelBackLink,
} from '../../../../kit/ui/index.ts'
import { object } from '../../../../lib/read.ts'
import { ignoreResponseData } from '../createSiteConnection.ts'
import type { SectionProps } from '../workspace/sections.ts'
import {
  mediaItemUrl,
  getImageName,
  readImage,
  formatDimensions,
  formatFileSize,
  type SiteImage,
} from './media.ts'
import { SiteImageThumbnail } from './SiteImageThumbnail.tsx'

interface ImageDetailProps extends SectionProps {
  /** The latest version from the site. */
  image: SiteImage
  shouldFocusDescription: boolean
  /** Called with the saved image, or without one if it was deleted. */
  onChanged: (saved?: SiteImage) => Promise<unknown>
  onClose: () => void
}

/** An image of the site, with a form for its description. */
export function WebsiteImageDetails(props: ImageDetailProps) {
  const {
    image: latestImage,
    site,
    connection,
    action,
    shouldFocusDescription,
    onChanged,
    onClose,
  } = props
  const announce = useToast('screen-reader')
  // `image` is the version that the user has begun to edit. `latestImage` may be newer.
  const { form, base: image } = useVersionedForm(
    latestImage,
    ({ alt_text }) => ({ alt_text }),
    async ({ alt_text }, { id, content_hash }) => {
      const saved = await connection.changeContent(
        'media.save',
        { id, expected_hash: content_hash, alt_text },
        object({ record: readImage }),
      )
      await onChanged(saved.record)
      announce('Description saved.')
      return saved.record
    },
  )
  const imageUrl = mediaItemUrl(image, site.site_url)
  const dimensions = formatDimensions(image)
  const canChange = image.content_hash !== null
  const disabled = action.busy || form.saving
  return (
    <article className="qv-site-image" aria-label={getImageName(image)}>
      <PanelBackLink
        label="Back to Media"
        disabled={disabled}
        onBack={() => form.confirmDiscard(onClose, 'Discard unsaved changes?')}
      />
      <h3 className="qv-record-name">{getImageName(image)}</h3>
      {imageUrl && image.file_available ? (
        <SiteImageThumbnail image={image} url={imageUrl} />
      ) : (
        <HintText>Image unavailable.</HintText>
      )}
      <HintText>
        {[dimensions && `${dimensions} px`, formatFileSize(image)].filter(Boolean).join(' · ')}{' '}
        {imageUrl && <NewTabLink href={imageUrl}>Open original</NewTabLink>}
      </HintText>
      {canChange && (
        <form onSubmit={form.submit}>
          <TextAreaField
            label="Image description (alt text)"
            rows={2}
            maxLength={255}
            help="Leave empty for a decorative image."
            autoFocus={shouldFocusDescription}
            {...form.field('alt_text')}
          />
          <ActionError>{form.error}</ActionError>
          <Toolbar>
            <Button
              type="submit"
              tone="primary"
              icon="check"
              busy={form.saving}
              disabled={action.busy || !(form.dirty || form.saving)}
            >
              Save description
            </Button>
          </Toolbar>
        </form>
      )}
      <Section title="Advanced">
        <DetailList
          details={[
            ['File type', image.mime_type],
            ['Image URL', imageUrl || image.url_path],
          ]}
        />
        {canChange && (
          <InlineConfirmation
            question="Delete this image and its file? Pages using it may show a missing image. This cannot be undone here."
            confirmLabel="Delete image"
            recordName={getImageName(image)}
            disabled={disabled}
            onConfirm={async () => {
              // Unlike saving, deleting doesn't depend on the version that the user has begun to edit.
              await connection.changeContent(
                'media.delete',
                { id: image.id, expected_hash: latestImage.content_hash, confirm_delete: true },
                ignoreResponseData,
              )
              form.discard()
              onClose()
              await onChanged()
            }}
            trigger={(button) => (
              <Button tone="quiet" size="small" icon="delete" disabled={disabled} {...button}>
                Delete image
              </Button>
            )}
          />
        )}
      </Section>
    </article>
  )
}
