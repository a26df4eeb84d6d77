import type * as requests from './requests.ts'
import type { MarketStore } from './state.ts'

export type CompanyRequests = Pick<typeof requests, 'loadActiveCompanies' | 'loadOwnCompanyId'>

/** Creates the actions that load the user's companies and select the one to do research for. */
export function createCompanyActions(
  { getState, setState }: MarketStore,
  api: CompanyRequests,
  onOtherCompany: () => void,
) {
  let loadingCompanies = Promise.resolve()

  async function loadCompaniesAndPreselectOwn() {
    const companies = await api.loadActiveCompanies()
    setState({ companies })
    prefillBusinessType()
    if (getState().isCompanyChosen) return
    const ownCompanyId = await api.loadOwnCompanyId()
    if (getState().isCompanyChosen || !companies.some(({ id }) => id === ownCompanyId)) return
    setState({ companyId: ownCompanyId })
    prefillBusinessType()
  }

  /**
   * Prefills the business type of the report with the company's industry, unless the user has
   * entered one.
   */
  function prefillBusinessType() {
    const { companies, companyId, reports } = getState()
    const industry = companies.find(({ id }) => id === companyId)?.industry
    if (industry && !reports.form.businessType)
      setState({ reports: { ...reports, form: { ...reports.form, businessType: industry } } })
  }

  return {
    loadCompanies() {
      // Ignore errors, because general research is possible without a company.
      loadingCompanies = loadCompaniesAndPreselectOwn()
        .catch(() => {})
        .finally(() => setState({ isFindingCompany: false }))
      return loadingCompanies
    },
    /**
     * Returns the id of the selected company, for requests that create something. Waits until the
     * user's own company was preselected. Otherwise, a retry could contain another company, and
     * would count as a new request.
     */
    async waitForCompanyId() {
      await loadingCompanies
      return getState().companyId
    },
    /**
     * Selects a company without asking about unsaved input. Also closes the deep dives (detailed
     * research), because they belong to the previous company.
     */
    setCompany(companyId: number | null) {
      if (companyId !== getState().companyId) onOtherCompany()
      const closedDeepDives = { researchQuestion: '', showsDeepDives: false }
      setState(({ searchTabs }) => ({
        companyId,
        isCompanyChosen: true,
        searchTabs: {
          'find-leads': { ...searchTabs['find-leads'], ...closedDeepDives },
          competitors: { ...searchTabs.competitors, ...closedDeepDives },
        },
      }))
      prefillBusinessType()
    },
  }
}
