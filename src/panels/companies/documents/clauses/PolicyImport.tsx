import { useState } from 'react'
import { useLoad, type Action } from '../../../../kit/data/index.ts'
import { Button, HintText, List, Notice, Row, Section } from '../../../../kit/ui/index.ts'
import type { Clause } from '../records.ts'
import { importClausesFromPolicies, loadImportableCompanyPolicies } from './clauses.ts'

interface PolicyImportProps {
  companyId: number
  /** Runs the imports. The clause library shares it, and displays its errors. */
  action: Action
  /** Called with all clauses of the library after an import. */
  onImported: (clauses: Clause[]) => void
}

/** Lists the company's policies, which can be added to the clause library. */
export function PolicyImport({ companyId, action, onImported }: PolicyImportProps) {
  const policies = useLoad(['document standards', companyId], (signal) =>
    loadImportableCompanyPolicies(companyId, signal),
  )
  const [hasNoNewPolicies, setHasNoNewPolicies] = useState(false)

  const importPolicy = (key: string, label: string) =>
    void action.run('import', label, async () => {
      setHasNoNewPolicies(false)
      const { clauses } = await importClausesFromPolicies(companyId, [key])
      onImported(clauses)
      await policies.reload()
    })
  const importAllPolicies = () =>
    void action.run('import', 'Policies & Legal standards', async () => {
      setHasNoNewPolicies(false)
      const { clauses, created } = await importClausesFromPolicies(companyId)
      onImported(clauses)
      setHasNoNewPolicies(!created)
      await policies.reload()
    })

  return (
    <>
      {policies.data && policies.data.length > 0 && (
        <Section title="From your Policies & Legal standards">
          <HintText>
            The policy fields on this company’s Policies & Legal tab — pull them in as clauses.
          </HintText>
          <List>
            {policies.data.map(({ key, label, text, in_library }) => (
              <Row
                key={key}
                title={label}
                note={<span className="qv-doc-one-line">{text}</span>}
                endContent={
                  in_library ? (
                    '✓ in library'
                  ) : (
                    <Button
                      size="small"
                      aria-label={`Add ${label}`}
                      disabled={action.busy}
                      onClick={() => importPolicy(key, label)}
                    >
                      Add
                    </Button>
                  )
                }
              />
            ))}
          </List>
          <div>
            <Button
              size="small"
              disabled={action.busy || policies.data.every(({ in_library }) => in_library)}
              onClick={importAllPolicies}
            >
              Add all
            </Button>
          </div>
        </Section>
      )}
      {hasNoNewPolicies && (
        <Notice onDismiss={() => setHasNoNewPolicies(false)}>
          No new Policies & Legal standards to add — they’re all in the library already.
        </Notice>
      )}
    </>
  )
}
