/*
 * Lists the pictures on the current page as cards with buttons to replace, edit or remove them.
 * The list follows the open design's state, and each button passes its picture on to the functions
 * that change the session.
 */
import { ArtworkImage, Button, Card, Cards, HintText } from '../../../../kit/ui/index.ts'
import { path } from '../../../../lib/urls.ts'
import type { ImageElement } from '../../../document/records.ts'
import { useOpenDesignState, useStudio } from '../../../panel/useStudio.ts'
import { openArtworkPicker, removeArtworkFromPage } from '../../session/artwork.ts'
import { getCurrentPage } from '../../session/objects.ts'
import { openArtworkEditForm, getPagePictures } from './artworkGeneration.ts'

/** The pictures on the current page. */
export function PageArtwork() {
  const page = useOpenDesignState(getCurrentPage)
  // Without a page, the list is empty, so the hint below covers both cases.
  const pictures = page ? getPagePictures(page) : []
  if (pictures.length === 0)
    return (
      <HintText>
        No pictures on this page yet. Choose Creative artwork above or upload a picture.
      </HintText>
    )
  return (
    <Cards size="small" aria-label="Artwork on this page">
      {pictures.map((picture) => (
        <PagePictureCard key={picture.id} picture={picture} />
      ))}
    </Cards>
  )
}

/**
 * Replacing and removing need an unlocked picture. Editing also needs a `file_id`, since that is
 * what the request for the new picture refers to.
 */
function PagePictureCard({ picture }: { picture: ImageElement }) {
  const { busy, core } = useStudio()
  // `locked` may be absent, which counts as unlocked.
  const { name, image, file_id, locked = false } = picture
  // Image data embedded in the document is preferred over the preview of the file. With neither,
  // the source is empty.
  const src = image?.data_uri || (file_id ? path`/api/creatives/artwork/${file_id}/preview` : '')
  const disabled = busy || locked
  return (
    <Card
      picture={<ArtworkImage src={src} alt={name} loading="lazy" />}
      title={name}
      note={locked && 'Protected — unlock in Object controls to change it.'}
      actions={
        <>
          <Button
            size="small"
            disabled={disabled}
            onClick={() => openArtworkPicker(core.design, picture)}
          >
            Replace
          </Button>
          <Button
            size="small"
            disabled={disabled || !file_id}
            onClick={() => openArtworkEditForm(core, picture)}
          >
            Edit with QV
          </Button>
          <Button
            tone="quiet"
            size="small"
            disabled={disabled}
            onClick={() => removeArtworkFromPage(core, picture)}
          >
            Remove
          </Button>
        </>
      }
    />
  )
}
