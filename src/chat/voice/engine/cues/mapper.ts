/*
 * Rewords progress entries by classifying the status, picking a phrase for the resulting cue and
 * remembering it per step and state. Entries from `web.fetch`, with a URL or without a matching
 * group are returned unchanged. The memory lives as long as the returned function.
 */
import type { ActivityEntry } from '../../../engine/records.ts'
import { classifyProgressStatus, buildProgressCue, containsUrl } from './classify.ts'
import { ACKNOWLEDGEMENT_PHRASES, GROUP_KEYS } from './phrases.ts'
import type { PickPhrase } from './picker.ts'

/**
 * Returns a function that rewords the progress steps of an answer. A step keeps its phrase until
 * its state changes.
 */
export function createProgressCueMapper(pick: PickPhrase, progressId: string) {
  const phrasesByStep = new Map<string, string>()
  return (entry: ActivityEntry): ActivityEntry => {
    const tool = entry.toolName?.toLowerCase()
    if (tool === 'web.fetch' || containsUrl(entry.status)) return entry
    const cue = isAcknowledgement(entry)
      ? buildProgressCue(GROUP_KEYS.thinking, entry.status)
      : classifyProgressStatus(entry, entry.status)
    if (!cue.group) return entry
    const step = [
      entry.requestId || progressId,
      entry.stepId || entry.replaceKey || tool,
      entry.state ?? '',
      cue.key,
    ]
    // JSON keeps the parts apart, so "a", "bc" and "ab", "c" give different keys. Reusing the
    // phrase also keeps a repeated update from advancing the rotation in `pick`.
    const key = JSON.stringify(step)
    const displayStatus = phrasesByStep.get(key) ?? pick(cue)
    phrasesByStep.set(key, displayStatus)
    return { ...entry, displayStatus, progressCueKey: cue.key }
  }
}

const isAcknowledgement = ({ category, status }: ActivityEntry) =>
  category?.toLowerCase() === 'acknowledgement' && ACKNOWLEDGEMENT_PHRASES.has(status.trim())
