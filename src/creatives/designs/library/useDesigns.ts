import { useLoad } from '../../../kit/data/index.ts'
import { loadDesigns } from './loadDesigns.ts'

const KEY = ['creative designs']

/** The saved designs, the newest first. */
export const useDesigns = () => useLoad(KEY, loadDesigns)

/** For the whole panel: they stay known and current there, whichever of its tabs shows them. */
export const useCurrentDesigns = () => useLoad(KEY, loadDesigns, { reloadOn: ['creatives'] })
