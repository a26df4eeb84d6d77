import { useStore } from 'zustand'
import { Section } from '../../../../kit/ui/index.ts'
import { CreativeTaskHeader } from '../../../kit/CreativeTaskHeader.tsx'
import { useStudioCore } from '../../../panel/useStudio.ts'
import { CreateArtwork } from './CreateArtwork.tsx'
import { PageArtwork } from './PageArtwork.tsx'

/** The pictures of the open design, and new ones for it. */
export default function Assets() {
  const { artwork } = useStudioCore()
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
      <Section folds="never" title="Artwork on this page">
        <PageArtwork />
      </Section>
    </>
  )
}
