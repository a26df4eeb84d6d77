import { announce } from '../../lib/events.ts'

let pending: File[] = []

/** Holds files for the composer, which takes them when it is there. */
export function queueNativeAttachments(files: File[]): void {
  if (files.length === 0) return
  pending.push(...files)
  announce('quorvin:native-attachments', { files })
}

export function takePendingAttachments(): File[] {
  const taken = pending
  pending = []
  return taken
}
