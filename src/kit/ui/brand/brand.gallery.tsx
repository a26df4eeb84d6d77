import type { GalleryEntry } from '../../gallery/entries.ts'
import { BrandLogo } from './BrandLogo.tsx'
import { HeaderLogo } from './HeaderLogo.tsx'

export default {
  title: 'Brand',
  examples: {
    Mark: () => <BrandLogo />,
    'An account without a name': () => <HeaderLogo displayName="Quorvin AI" />,
    'Its name': () => <HeaderLogo displayName="Harbor Roofing" />,
    'Its logo': () => <HeaderLogo logoUrl="/favicon.svg" displayName="Harbor Roofing" />,
    'A logo that is gone': () => <HeaderLogo logoUrl="/gone.png" displayName="Milton Bakery" />,
  },
} satisfies GalleryEntry
