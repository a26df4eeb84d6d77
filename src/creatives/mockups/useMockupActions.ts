import type { CreativeDesign } from '../document/records.ts'
import { useExclusiveTabAction } from '../panel/useExclusiveTabAction.ts'
import { useStudio } from '../panel/useStudio.ts'
import { sendMockupChange, type PrototypeRequest } from './mockupWrites.ts'

/**
 * Returns functions that change the mockup of a design. `onChanged` is called with the new revision
 * of the design.
 */
export function useMockupActions(
  design: CreativeDesign,
  onChanged: (design: CreativeDesign) => void,
) {
  const { threadId, model, toast, openDesign, core } = useStudio()
  // In the code, the "Web & App MockUps" tab is called "Prototypes".
  const runExclusive = useExclusiveTabAction('Prototypes')

  /** Changes the mockup, and returns whether it worked. */
  const changeMockup = (change: PrototypeRequest): Promise<boolean> =>
    runExclusive(async () => {
      const chat = { selected_model: model, thread_id: threadId }
      const response = await sendMockupChange(design, change, chat)
      // If the mockup is also open in the design editor, give the editor the new revision.
      // Otherwise, the next save there would cause a conflict.
      core.design.applyMockupSavedInOtherTab(response.design)
      if (response.message) toast(response.message)
      onChanged(response.design)
    })

  /** Converts the mockup to an editable layout, and opens that in the design editor. */
  const openInDesigner = async () => {
    const hasSucceeded = await changeMockup({ action: 'designer' })
    // If the user has switched to another tab in the meantime, stay there.
    if (hasSucceeded && core.getState().tab === 'Prototypes')
      await openDesign(design.id, { interactive: true })
  }

  return { changeMockup, openInDesigner }
}
