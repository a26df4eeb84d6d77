import './index.css'
import { followColourScheme } from './colourScheme.ts'
import { bringMissingEmoji } from './emoji.ts'

followColourScheme()
setTimeout(() => void bringMissingEmoji())
