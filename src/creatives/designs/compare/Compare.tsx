import { useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useLoad, type Loaded } from '../../../kit/data/index.ts'
import {
  ArtworkImage,
  Button,
  FieldGrid,
  HintText,
  Notice,
  RecordOrStatus,
  SelectField,
} from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { creativesApi } from '../../api.ts'
import { getPages } from '../../document/pages.ts'
import { readDesignRevision } from '../../document/readDesign.ts'
import type { CreativeDocument } from '../../document/records.ts'
import { CreativeTaskHeader } from '../../kit/CreativeTaskHeader.tsx'
import { CreativeTaskStep } from '../../kit/CreativeTaskStep.tsx'
import { SaveFirstVersion } from '../../kit/SaveFirstVersion.tsx'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import { useDesignList } from '../library/useDesignList.ts'
import { loadDesign } from '../session/designRequests.ts'
import { getRevisionArtworkUrl } from '../versions/artwork.ts'
import { formatVersionDate, versionListEntries } from '../versions/entries.ts'
import './compare.css'

/** Shows two saved versions side by side, either of the same design or of two different designs. */
export default function Compare() {
  const { id, revision } = useOpenDesignState(({ saved, viewedVersion }) => ({
    id: saved?.id,
    revision: viewedVersion?.revision ?? saved?.revision ?? 0,
  }))
  return (
    <>
      <CreativeTaskHeader section="Compare" />
      {id ? (
        <CompareDesigns key={id} designId={id} revision={revision} />
      ) : (
        <SaveFirstVersion section="Compare" />
      )}
    </>
  )
}

const GUIDANCE =
  'Side-by-side immutable design revisions. Inspect both exact design IDs and revisions before comparing. Approval is separate and never transfers between alternatives.'

function CompareDesigns({ designId, revision }: { designId: number; revision: number }) {
  const { prefillChat } = useStudio()
  const { data: designs = [] } = useDesignList()
  const [otherId, setOtherId] = useState(designId)
  const [chosenOtherRevision, setChosenOtherRevision] = useState<number | null>(null)
  const otherDesign = useLoad(['design versions', otherId], () => loadDesign(otherId))
  const otherRevision = chosenOtherRevision ?? otherDesign.data?.revision ?? 0
  const currentVersion = useDesignVersion(designId, revision)
  const otherVersion = useDesignVersion(otherId, otherRevision)
  usePanelAdapter({
    view: 'Compare designs',
    selected: {
      design_id: designId,
      revision,
      comparison_design_id: otherId,
      comparison_revision: otherRevision,
    },
    guidance: GUIDANCE,
  })
  return (
    <>
      <CreativeTaskStep
        number={1}
        open
        title="Choose what to compare"
        hint="Pick a saved design and version."
      >
        <FieldGrid columns={2}>
          <SelectField
            label="Compare design"
            options={designs.map(({ id, title }) => ({ value: id, label: title }))}
            value={otherId}
            onChange={(id) => {
              setOtherId(id)
              setChosenOtherRevision(null)
            }}
          />
          <SelectField
            label="Compare revision"
            options={versionListEntries(
              otherDesign.data?.revision ?? 0,
              otherDesign.data?.revisions,
            ).map(({ revision: value, created_at }) => ({
              value,
              label: [value, formatVersionDate(created_at)].filter(Boolean).join(' · '),
            }))}
            value={otherRevision}
            onChange={setChosenOtherRevision}
          />
        </FieldGrid>
        {otherDesign.error && (
          <Notice tone="error" onRetry={() => void otherDesign.reload()}>
            {otherDesign.error}
          </Notice>
        )}
        {otherId === designId && otherRevision === revision && (
          <HintText>
            Both sides show the same saved version. Choose another version or design to see
            differences.
          </HintText>
        )}
      </CreativeTaskStep>
      <div className="qv-compare">
        <ComparedVersion
          title="Current selection"
          id={designId}
          revision={revision}
          version={currentVersion}
        />
        <ComparedVersion
          title="Alternative"
          id={otherId}
          revision={otherRevision}
          version={otherVersion}
        />
      </div>
      <Button
        disabled={!currentVersion.data || !otherVersion.data}
        onClick={() =>
          prefillChat(
            `Compare saved design #${designId} revision ${revision} with design #${otherId} revision ${otherRevision}. Read both exact revisions first. Discuss differences and recommendations; do not edit or approve either.`,
          )
        }
      >
        Compare with Quorvin
      </Button>
    </>
  )
}

type Version = Loaded<CreativeDocument>

const useDesignVersion = (id: number, revision: number): Version =>
  useLoad(
    ['design version', id, revision],
    async (signal) => {
      const answer = await creativesApi(path`designs/${id}/revisions/${revision}`, null, { signal })
      const version = readDesignRevision(answer)
      if (!version) throw new Error('This saved version could not be loaded.')
      return version.document
    },
    { enabled: revision > 0 },
  )

interface ComparedVersionProps {
  title: string
  id: number
  revision: number
  version: Version
}

const ComparedVersion = ({ title, id, revision, version }: ComparedVersionProps) => (
  <section aria-label={title}>
    <h4>
      {title}
      {version.data && ` · ${version.data.title} · revision ${revision}`}
    </h4>
    <RecordOrStatus loadState={version}>
      {(document) =>
        getPages(document).map((page, index) => {
          const name = `${page.title}, revision ${revision}`
          return (
            // oxlint-disable-next-line react/no-array-index-key -- A saved version never changes.
            <figure key={index}>
              <ArtworkImage
                src={getRevisionArtworkUrl(id, revision, index)}
                alt={name}
                loading="lazy"
                className="qv-creative-art"
              />
              <figcaption>
                {page.title} · {page.width} × {page.height}
              </figcaption>
            </figure>
          )
        })
      }
    </RecordOrStatus>
  </section>
)
