// Import this first, because it defines the order of the CSS layers.
import '../styles/index.ts'
import { createRoot } from 'react-dom/client'
import {
  getSampleAppearance,
  createThemeCss,
  type Theme,
} from '../../../service/features/settings/themeCss.ts'
import { makeReactSupportPageTranslation } from '../../lib/makeReactSupportPageTranslation.ts'
import { installDetailsMotion } from '../motion/index.ts'
import { IconDefaultsProvider } from '../icons/index.ts'
import { GUARDS } from '../page/guards.ts'
import './gallery.css'
import { ComponentGallery } from './ComponentGallery.tsx'
import { GalleryEntries } from './GalleryEntries.tsx'
import './modules.ts'

/**
 * The gallery shows the components in an iframe, so that its width counts as the width of the
 * screen. The URL of the iframe contains the selected theme and shape.
 */
const query = new URLSearchParams(location.search)
const theme = { preset: query.get('theme') ?? 'classic', shape: query.get('shape') ?? 'rounded' }

const sheet = document.createElement('style')
sheet.textContent = createThemeCss(getSampleAppearance(theme as Theme))
document.head.append(sheet)

makeReactSupportPageTranslation()
installDetailsMotion()
for (const guard of GUARDS) guard()
createRoot(document.getElementById('root')!).render(
  <IconDefaultsProvider>
    {query.has('theme') ? (
      <GalleryEntries shownEntryId={query.get('piece')} />
    ) : (
      <ComponentGallery />
    )}
  </IconDefaultsProvider>,
)
