import { warnBeforeUnload } from '../../kit/context/index.ts'
import type { Loaded } from '../../kit/data/index.ts'
import { alertUser, type ShowToast } from '../../kit/ui/index.ts'
import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import { text, type Fields } from '../../lib/read.ts'
import type { Integration, IntegrationCatalogue } from './catalogue.ts'
import { getCatalogueWithChangedIntegration, type FinanceChange } from './finance.ts'

interface SaveOptions<Catalogue> {
  catalogueLoad: Loaded<Catalogue>
  allIntegrations: readonly Integration[]
  toast: ShowToast
  isPanelOpen: () => boolean
  /** Returns whether the setting is still displayed. */
  isSettingShown: () => boolean
}

/**
 * Displays a changed setting immediately and then saves it. If that fails, throws the error, which
 * is then shown next to the setting. If the setting is no longer visible, also shows the error as a
 * toast or a dialog. The type parameter keeps the additional fields of the panel's catalog.
 */
export async function saveFinanceSettings<Catalogue extends IntegrationCatalogue>(
  { integrationKey, changedFields, save, successMessage }: FinanceChange,
  { catalogueLoad, allIntegrations, toast, isPanelOpen, isSettingShown }: SaveOptions<Catalogue>,
): Promise<void> {
  const showErrorIfSettingIsHidden = (failure: unknown) => {
    const name =
      allIntegrations.find((integration) => integration.key === integrationKey)?.name ??
      integrationKey
    const reason = `A setting for ${name} could not be saved. ${getErrorMessage(failure)}`
    if (!isPanelOpen()) alertUser(reason)
    else if (!isSettingShown()) toast(reason, 'error')
  }
  let response: Fields = {}
  // Saving takes several requests, and closing the page would interrupt them. Until it has
  // finished, the browser asks before the page closes.
  const stopWarning = warnBeforeUnload(() => true)
  try {
    await catalogueLoad.changeOptimistically({
      update: (current) =>
        getCatalogueWithChangedIntegration(current, integrationKey, changedFields),
      save: async () => {
        response = await save()
      },
    })
  } catch (failure) {
    showErrorIfSettingIsHidden(failure)
    throw failure
  } finally {
    stopWarning()
  }
  toast(text(response['message']) || successMessage)
  void catalogueLoad.reload()
}
