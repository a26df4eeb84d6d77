import { emitAppEvent } from '../../lib/events.ts'

let pending: File[] = []

/** Passes files to the composer. They are kept until the composer is ready to take them. */
export function queueNativeAttachments(files: File[]): void {
  if (files.length === 0) return
  pending.push(...files)
  emitAppEvent('quorvin:native-attachments', { files })
}

export function takePendingAttachments(): File[] {
  const taken = pending
  pending = []
  return taken
}
