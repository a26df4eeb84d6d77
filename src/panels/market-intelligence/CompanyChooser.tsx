import { Select } from '../../kit/ui/index.ts'
import { getResearchCompanyName } from './state.ts'
import { useMarket, useMarketState } from './useMarket.ts'

/** Menu to select the company for which the research is done. */
export function CompanyChooser() {
  const market = useMarket()
  const companies = useMarketState((state) => state.companies)
  const companyId = useMarketState((state) => state.companyId)
  const companyName = useMarketState(getResearchCompanyName)
  const isLoadingCompany = useMarketState(
    (state) => state.isFindingCompany && !state.isCompanyChosen,
  )
  const isListed = companyId === null || companies.some(({ id }) => id === companyId)
  return (
    <Select
      aria-label="Research company"
      className="qv-market-company"
      assistantFieldName="selectedCompanyId"
      value={companyId}
      onChange={market.chooseCompany}
      options={[
        { value: null, label: isLoadingCompany ? 'Loading…' : 'General Research' },
        ...companies.map(({ id, name }) => ({ value: id, label: name })),
        // If an opened list belongs to a company that is no longer active, keep this company as an
        // option.
        ...(isListed ? [] : [{ value: companyId, label: companyName }]),
      ]}
    />
  )
}
