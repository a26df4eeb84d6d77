import { useState } from 'react'
import { useExclusiveTabAction } from '../panel/useExclusiveTabAction.ts'
import { useStudio } from '../panel/useStudio.ts'
import { importMockup } from './mockupWrites.ts'

/** Lets the user choose an HTML file from My Files, and saves it as a new mockup. */
export function useMockupImport(onImported: (mockup: { id: number; title: string }) => void) {
  const { threadId, model, toast } = useStudio()
  // In the code, the "Web & App MockUps" tab is called "Prototypes".
  const runExclusive = useExclusiveTabAction('Prototypes')
  const [isPickerOpen, setPickerOpen] = useState(false)
  /** Why the chosen file can't be imported. */
  const [error, setError] = useState<string | null>(null)

  return {
    isPickerOpen,
    error,
    openPicker() {
      setError(null)
      setPickerOpen(true)
    },
    closePicker: () => setPickerOpen(false),
    importFile(file: { id: number; name: string }) {
      if (!/\.html?$/i.test(file.name)) {
        setError('Choose an HTML file.')
        return
      }
      setPickerOpen(false)
      void runExclusive(async () => {
        const chat = { selected_model: model, thread_id: threadId }
        const importPromise = importMockup(file.id, file.name, chat)
        toast('Saving your page as a mockup. This may take a few minutes.', 'info', importPromise)
        const { design, message } = await importPromise
        if (message) toast(message)
        onImported({ id: design.id, title: design.document.title })
      })
    },
  }
}
