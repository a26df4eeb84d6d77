import { useVersionedForm } from '../../../../kit/data/index.ts'
import {
  Button,
  ConfirmInPlace,
  Facts,
  Hint,
  OutsideLink,
  Refusal,
  Section,
  TextAreaField,
  Toolbar,
  useToast,
  WayBack,
} from '../../../../kit/ui/index.ts'
import { record } from '../../../../lib/read.ts'
import type { SectionProps } from '../workspace/sections.ts'
import { mediaItemUrl, nameOf, readImage, sizeOf, sizeText, type SiteImage } from './media.ts'
import { SitePicture } from './SitePicture.tsx'

interface ImageDetailProps extends SectionProps {
  /** The latest version from the site. */
  image: SiteImage
  toDescribe: boolean
  /** Called with the saved image, or without one if it was deleted. */
  onChanged: (saved?: SiteImage) => Promise<unknown>
  onClose: () => void
}

/** An image of the site, with a form for its description. */
export function ImageDetail(props: ImageDetailProps) {
  const { site, connection, action, toDescribe, onChanged, onClose } = props
  const say = useToast('screen-reader')
  const { form, base: image } = useVersionedForm(
    props.image,
    ({ alt_text }) => ({ alt_text }),
    async ({ alt_text }, { id, content_hash }) => {
      const saved = await connection.change(
        'media.save',
        { id, expected_hash: content_hash, alt_text },
        record({ record: readImage }),
      )
      await onChanged(saved.record)
      say('Description saved.')
      return saved.record
    },
  )
  const address = mediaItemUrl(image, site.site_url)
  const canChange = image.content_hash !== null
  const disabled = action.busy || form.saving
  return (
    <article className="qv-site-image" aria-label={nameOf(image)}>
      <WayBack
        label="Back to Media"
        disabled={disabled}
        onBack={() => form.confirmDiscard(onClose, 'Discard unsaved changes?')}
      />
      <h3 className="qv-record-name">{nameOf(image)}</h3>
      {address && image.file_available ? (
        <SitePicture image={image} address={address} />
      ) : (
        <Hint>Image unavailable.</Hint>
      )}
      <Hint>
        {[sizeOf(image) && `${sizeOf(image)} px`, sizeText(image)].filter(Boolean).join(' · ')}{' '}
        {address && <OutsideLink href={address}>Open original</OutsideLink>}
      </Hint>
      {canChange && (
        <form onSubmit={form.submit}>
          <TextAreaField
            label="Image description (alt text)"
            rows={2}
            maxLength={255}
            help="Leave empty for a decorative image."
            autoFocus={toDescribe}
            {...form.field('alt_text')}
          />
          <Refusal>{form.error}</Refusal>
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
        <Facts
          facts={[
            ['File type', image.mime_type],
            ['Image URL', address || image.url_path],
          ]}
        />
        {canChange && (
          <ConfirmInPlace
            question="Delete this image and its file? Pages using it may show a missing image. This cannot be undone here."
            confirm="Delete image"
            record={nameOf(image)}
            disabled={disabled}
            onConfirm={async () => {
              await connection.change(
                'media.delete',
                { id: image.id, expected_hash: props.image.content_hash, confirm_delete: true },
                () => true,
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
