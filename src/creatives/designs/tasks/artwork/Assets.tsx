import { useStore } from 'zustand'
import { Section } from '../../../../kit/ui/index.ts'
import { AssetLibrary } from '../../../assets/AssetLibrary.tsx'
import { CreativeTaskHeader } from '../../../kit/CreativeTaskHeader.tsx'
import { useStudio, useStudioCore } from '../../../panel/useStudio.ts'
import { CreateArtwork } from './CreateArtwork.tsx'
import { placeLibraryArtwork } from '../../session/artwork.ts'
import { PageArtwork } from './PageArtwork.tsx'

/** The pictures of the open design, and new ones for it. */
export default function Assets() {
  const core = useStudioCore()
  const { artwork } = core
  const { busy } = useStudio()
  const request = useStore(artwork, (order) => order.request)
  return (
    <>
      <CreativeTaskHeader section="Assets" />
      <Section
        icon="sparkles"
        title="Create or edit with Quorvin"
        hint="Describe a new image or change one already on this page."
        initiallyOpen
        request={request}
      >
        <CreateArtwork />
      </Section>
      <Section folds="never" title="Asset library">
        <AssetLibrary
          disabled={busy}
          pageArtwork={<PageArtwork />}
          onChoose={(file) => placeLibraryArtwork(core, file)}
        />
      </Section>
    </>
  )
}
