import { useCallback, useEffect, useEffectEvent, useState } from 'react'
import { emitResourceChanged } from '../../../kit/context/index.ts'
import { useActionRunner } from '../../../kit/data/index.ts'
import { copyTextWhenLoaded } from '../../../lib/clipboard.ts'
import { list, object, text, type Reader } from '../../../lib/read.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { getLinkIfSafe } from '../../../lib/urls.ts'
import {
  contactExchangeRequest,
  readExportPreview,
  readCrmHandoff,
  type CrmHandoffResult,
  type ExportPreview,
  type ExportRow,
} from './exchange.ts'

interface PreparedExport {
  fileUrl: string
  crmHandoffResults: CrmHandoffResult[]
}

const NOTHING_PREPARED: PreparedExport = { fileUrl: '', crmHandoffResults: [] }

/**
 * Loads the people who can be exported, and prepares a file or a CRM handoff for the selected ones.
 */
export function useContactExport(filters: object, initialEmailOnly: boolean) {
  const action = useActionRunner()
  /**
   * Runs one step of the export. All steps share an action name, because `run` ignores a call while
   * another one with the same name is running. This way, two steps never run at once.
   */
  const runStep = (step: () => Promise<void>) => action.run('export step', step)
  const [preview, setPreview] = useState<ExportPreview | null>(null)
  const [selectedKeys, setSelectedKeys] = useState<readonly ExportRow['key'][]>([])
  /** What was prepared for the selected people. */
  const [prepared, setPrepared] = useState(NOTHING_PREPARED)
  const [status, setStatus] = useState('')

  /**
   * Changes which people are selected for the export, and discards the file that was prepared for
   * the previous selection.
   */
  const changeSelection = useCallback(
    (change: React.SetStateAction<readonly ExportRow['key'][]>) => {
      setPrepared(NOTHING_PREPARED)
      setSelectedKeys(change)
    },
    [],
  )
  // Stays the same function, so that the memoized rows of the list don't re-render.
  const togglePerson = useCallback(
    (key: ExportRow['key']) =>
      changeSelection((chosen) =>
        chosen.includes(key) ? chosen.filter((other) => other !== key) : [...chosen, key],
      ),
    [changeSelection],
  )

  const loadPreview = (emailOnly: boolean) =>
    runStep(async () => {
      const exportFilters = { ...filters, email_only: emailOnly }
      const loadedPreview = await contactExchangeRequest(
        'export-preview',
        exportFilters,
        readExportPreview,
      )
      setPreview(loadedPreview)
      changeSelection(loadedPreview.rows.map(({ key }) => key))
      setStatus('')
    })
  // Load the first preview when the dialog opens.
  const loadFirstPreview = useEffectEvent(() => loadPreview(initialEmailOnly))
  useEffect(() => void loadFirstPreview(), [])

  const requestForSelection = <Answer>(
    name: 'export-link' | 'copy-emails' | 'handoff',
    read: Reader<Answer>,
  ) => contactExchangeRequest(name, { token: preview?.token, keys: selectedKeys }, read)
  return {
    action,
    preview,
    selectedKeys,
    /** Message after the last step, such as "3 addresses copied." */
    status,
    fileUrl: prepared.fileUrl,
    crmHandoffResults: prepared.crmHandoffResults,
    loadPreview,
    togglePerson,
    changeSelection,
    prepareFile: () =>
      runStep(async () => {
        const { url } = await requestForSelection('export-link', object({ url: getLinkIfSafe }))
        setPrepared((current) => ({ ...current, fileUrl: url }))
      }),
    copyAddresses: () =>
      runStep(async () => {
        // Don't wait for the response yet. Some browsers only allow copying right after a click.
        const response = requestForSelection('copy-emails', object({ emails: list(text) }))
        await copyTextWhenLoaded(response.then(({ emails }) => emails.join('; ')))
        const { emails } = await response
        const addresses = formatCountWithNoun(emails.length, 'address', 'addresses')
        setStatus(`${addresses} copied. Known opt-outs excluded.`)
      }),
    prepareCrmHandoff: () =>
      runStep(async () => {
        const { results } = await requestForSelection('handoff', readCrmHandoff)
        emitResourceChanged(['lead_tracker', 'contacts'])
        setPrepared((current) => ({ ...current, crmHandoffResults: results }))
      }),
  }
}
