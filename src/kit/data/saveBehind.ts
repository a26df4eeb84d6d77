import { messageOf } from '../../lib/messageOf.ts'
import { guardPage } from '../context/guardPage.ts'
import { createTypedText } from '../context/typedText.ts'
import type { TypedTexts } from '../context/typedTexts.ts'
import { isAborted } from './useAction.ts'
import { alertOnce } from './useAlertIfLeft.ts'

/**
 * Does the work that saves what already shows as saved. Until then the browser asks before the page goes.
 * When it fails after its panel was closed, that comes back; whoever has left its view hears of it.
 */
export async function saveBehind(
  panel: TypedTexts,
  isInView: () => boolean,
  work: () => Promise<unknown>,
  record?: string,
): Promise<void> {
  const isPending = () => true
  const text = createTypedText({ isDirty: isPending, isSaving: isPending })
  const forget = panel.add(text)
  const endGuard = guardPage(isPending)
  try {
    await work()
  } catch (failure) {
    const isBack = panel.saveEnded(text, false)
    if (!isBack && !(panel.isOpen() && isInView())) {
      if (record) alertOnce(`${record}: ${messageOf(failure)}`, failure)
      else tellLoss('Your last changes', failure)
    }
    throw failure
  } finally {
    endGuard()
    forget()
  }
  panel.saveEnded(text, true)
}

/** For a save whose form is gone. */
export function tellLoss(what: string, failure: unknown): void {
  if (!isAborted(failure))
    alertOnce(`${what} may not have been saved. ${messageOf(failure)}`, failure)
}
