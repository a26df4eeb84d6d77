import './index.css'
import { installPolyfills } from '../../lib/polyfills.ts'
import { watchViewportHeight } from '../page/watchViewportHeight.ts'
import { watchScrollbarWidth, watchPhoneLayout } from '../page/viewport.ts'
import { watchColorScheme } from './colourScheme.ts'
import { removeThemeFromCopiedText } from './removeThemeFromCopiedText.ts'
import { loadMissingEmojiFont } from './emoji.ts'
import { loadFonts } from './fonts.ts'

installPolyfills()
loadFonts()
watchColorScheme()
watchPhoneLayout()
watchScrollbarWidth()
watchViewportHeight()
removeThemeFromCopiedText()
// Runs after the first render, because the browser searches all its fonts for an emoji. Without a
// connection, the device's own symbols are used.
setTimeout(() => void loadMissingEmojiFont().catch(() => {}), 1000)
