/*
 * Combines the form for generating or editing a picture with the asset library, the pictures on
 * the page and the artwork picker. The form and the page's pictures work together through the
 * `artwork` store: asking to edit a picture increases `editRequestCount`, which expands the form.
 */
import { useEffect, useState } from 'react'
import { useSession, useStore } from '../../../../kit/data/index.ts'
import { Section } from '../../../../kit/ui/index.ts'
import { canUseImageGeneration, IMAGE_PROMPT_PREFIX } from '../../../../lib/imageGeneration.ts'
import { ArtworkPicker } from '../../../assets/ArtworkPicker.tsx'
import { AssetLibrary } from '../../../assets/AssetLibrary.tsx'
import { CreativeTaskHeader } from '../../../kit/CreativeTaskHeader.tsx'
import { useStudio } from '../../../panel/useStudio.ts'
import { CreateArtworkForm } from './CreateArtworkForm.tsx'
import { placeLibraryArtwork } from '../../session/artwork.ts'
import { PageArtwork } from './PageArtwork.tsx'

/** The "Assets" section: the pictures of the open design, and controls to create new ones. */
export default function Assets() {
  const { busy, host, core } = useStudio()
  const { artwork } = core
  // Until the session has a role, the user is treated as a client.
  const canCreate = useSession(({ role = 'client', clientToolAccess }) =>
    canUseImageGeneration(role, clientToolAccess),
  )
  const closePanelAndPrefillImagePrompt = () => host.closeAndPrefill(IMAGE_PROMPT_PREFIX)
  // A count instead of a flag, so that a second request, from 1 to 2, is also a change that can
  // expand the form again.
  const editRequestCount = useStore(artwork, (state) => state.editRequestCount)
  // Read once when the section opens: a prompt kept from an earlier visit expands the form. Typing
  // or clearing the text later doesn't change this value.
  const [hadPromptInitially] = useState(() => core.keptTexts.read('artwork prompt') !== '')
  // Reset the number of edit requests when the user leaves the section. Otherwise, the form for
  // editing a picture would expand again on the next visit.
  useEffect(() => () => artwork.setState({ editRequestCount: 0 }), [artwork])
  return (
    <>
      <CreativeTaskHeader section="Assets" />
      <Section
        className="qv-section-quiet"
        icon="sparkles"
        title="Create or edit with Quorvin"
        hint="Describe a new image or change one already on this page."
        initiallyOpen={hadPromptInitially}
        openSignal={editRequestCount}
      >
        <CreateArtworkForm />
      </Section>
      <Section className="qv-asset-section" collapsible="never" title="Asset library">
        <AssetLibrary
          disabled={busy}
          pageArtwork={<PageArtwork />}
          {...(canCreate && { onCreateImage: closePanelAndPrefillImagePrompt })}
          onChoose={(file) => placeLibraryArtwork(core, file)}
        />
      </Section>
      <ArtworkPicker />
    </>
  )
}
