import { memo, useState } from 'react'
import { useLoad } from '../../../kit/data/index.ts'
import {
  Chip,
  Chips,
  ErrorNotices,
  SearchField,
  Select,
  TextField,
  useAnnounceResultCount,
} from '../../../kit/ui/index.ts'
import type { CompanyRelationship } from '../contacts.ts'
import { loadCompanyOptions, type ContactDraft } from './draft.ts'

interface CompanyFieldProps {
  companyName: string
  /** Id of the company to which the contact should be linked. */
  selectedCompanyId: number | null
  relationships: readonly CompanyRelationship[] | undefined
  onChange: (part: Partial<ContactDraft>) => void
  /**
   * Whether the user is linking the contact to an existing company. A company search is then shown
   * instead of the text field.
   */
  isLinking: boolean
  onLinking: (isLinking: boolean) => void
}

/**
 * Field for a contact's company. The user can type its name, or link the contact to an existing
 * company.
 */
export const CompanyField = memo(function CompanyField(props: CompanyFieldProps) {
  const {
    companyName,
    selectedCompanyId,
    relationships = [],
    onChange,
    isLinking,
    onLinking,
  } = props
  return (
    <div className="qv-contact-company qv-field-wide">
      <Chips role="group" aria-label="Company">
        <Chip
          label="Type a company name"
          pressed={!isLinking}
          onClick={() => {
            onLinking(false)
            onChange({ connect_company_id: null })
          }}
        />
        <Chip label="Connect to Company" pressed={isLinking} onClick={() => onLinking(true)} />
      </Chips>
      {isLinking ? (
        <SearchableCompanySelect
          companyName={companyName}
          selectedCompanyId={selectedCompanyId}
          onChange={onChange}
        />
      ) : (
        <TextField
          label="Company"
          placeholder="Acme Corp"
          assistantFieldName="company"
          value={companyName}
          onChange={(name) => onChange({ company: name })}
        />
      )}
      {relationships.length > 0 && (
        <p>
          Linked: {relationships.map(({ company_name }) => company_name).join(', ')}. Typing a name
          does not remove existing relationships; manage those in Companies → Team Contacts.
        </p>
      )}
    </div>
  )
})

function SearchableCompanySelect(
  props: Pick<CompanyFieldProps, 'companyName' | 'selectedCompanyId' | 'onChange'>,
) {
  const { companyName, selectedCompanyId, onChange } = props
  const [search, setSearch] = useState('')
  const companies = useLoad(
    ['company options', search],
    (signal) => loadCompanyOptions(search, signal),
    { keepPreviousData: true },
  )
  const results = companies.data ?? []
  // Keep the selected company in the menu, even if it doesn't match the current search.
  const isInResults =
    selectedCompanyId === null || results.some(({ id }) => id === selectedCompanyId)
  const options = isInResults
    ? results
    : [{ id: selectedCompanyId, company_name: companyName }, ...results]
  const isLoading = companies.loading || companies.isPreviousData
  useAnnounceResultCount(isLoading ? undefined : companies.data?.length, search)
  return (
    <>
      <SearchField
        label="Find a company"
        placeholder="Search your Companies"
        debounceMs={200}
        value={search}
        onChange={setSearch}
      />
      <Select<number | null>
        aria-label="Connect to Company"
        disabled={isLoading}
        options={[
          { value: null, label: isLoading ? 'Loading companies…' : 'Choose a company' },
          ...options.map(({ id, company_name }) => ({ value: id, label: company_name })),
        ]}
        value={selectedCompanyId}
        onChange={(id) =>
          onChange({
            connect_company_id: id,
            company: options.find((option) => option.id === id)?.company_name ?? companyName,
          })
        }
      />
      <ErrorNotices loadState={companies} />
      {companies.data?.length === 0 && !isLoading && (
        <p role="status">{search.trim() ? 'No matching companies.' : 'No companies yet.'}</p>
      )}
      <p>
        Save the contact to create the relationship. Internal company staff are linked through User
        Manager in the company’s Team Contacts.
      </p>
    </>
  )
}
