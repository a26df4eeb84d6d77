import './index.css'
import { installPolyfills } from '../../lib/polyfills.ts'
import { adaptPageToViewportHeight } from '../page/adaptPageToViewportHeight.ts'
import { syncScrollbarWidthToCss, keepPhoneLayoutAttributeUpdated } from '../page/viewport.ts'
import { syncColorSchemeWithTheme } from './colorScheme.ts'
import { startRemovingThemeFromCopiedText } from './startRemovingThemeFromCopiedText.ts'
import { loadMissingEmojiFont } from './emoji.ts'
import { preloadThemeFont } from './fonts.ts'

installPolyfills()
preloadThemeFont()
syncColorSchemeWithTheme()
keepPhoneLayoutAttributeUpdated()
syncScrollbarWidthToCss()
adaptPageToViewportHeight()
startRemovingThemeFromCopiedText()
// Check for an emoji font only after the first render, because the browser has to search all its
// fonts. Without a connection, the device's own symbols are used.
setTimeout(() => void loadMissingEmojiFont().catch(() => {}), 1000)
