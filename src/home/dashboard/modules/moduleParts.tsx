import type { ReactNode } from 'react'
import {
  List,
  NewTabLink,
  ProgressBar,
  Row,
  StatisticCard,
  StatisticCards,
} from '../../../kit/ui/index.ts'
import { useLinkActionFinder, type LinkTarget } from './linkTargets.ts'
import type { CardData, LineGroup, Line } from './moduleData.ts'

/** Returns the URL if the target is a page outside the app. */
export const getExternalLinkUrl = (target: LinkTarget | undefined) =>
  typeof target === 'object' && 'link' in target ? target.link : undefined

interface RowTitleProps {
  title: string
  externalUrl: string | undefined
}

/** The title of a row, which is a link if the row opens a page outside the app. */
export const RowTitle = ({ title, externalUrl }: RowTitleProps) =>
  externalUrl ? (
    <NewTabLink className="qv-opener" href={externalUrl}>
      {title}
    </NewTabLink>
  ) : (
    title
  )

export const Tiles = ({ tiles }: { tiles: NonNullable<CardData['tiles']> }) =>
  tiles.length > 0 && (
    <StatisticCards className="qv-module-tiles">
      {tiles.map((tile) => (
        <StatisticCard key={tile.label} {...tile} />
      ))}
    </StatisticCards>
  )

/** Several lists, each with an optional heading. */
export const LineGroups = ({ groups }: { groups: readonly LineGroup[] }) =>
  groups.map(
    ({ heading, lines }, index) =>
      lines.length > 0 && (
        <div key={index}>
          {heading && <h3 className="qv-module-heading">{heading}</h3>}
          <ModuleLines lines={lines} />
        </div>
      ),
  )

/** A list of records, one on each line. Clicking a line opens its `target`. */
export function ModuleLines({ lines }: { lines: readonly Line[] }) {
  const findAction = useLinkActionFinder()
  return (
    <List className="qv-module-lines">
      {lines.map(({ id, title, mark, detail, target, progress }) => (
        <Row
          key={id}
          title={<RowTitle title={title} externalUrl={getExternalLinkUrl(target)} />}
          note={
            <>
              {mark && (
                <span className="qv-module-mark" data-tone={mark.tone}>
                  {mark.text}
                </span>
              )}
              {detail}
            </>
          }
          // Pages outside the app have no action here, because the title links to them.
          onOpen={findAction(target)}
        >
          {progress !== undefined && (
            <ProgressBar label={`${title} recorded progress`} value={progress} />
          )}
        </Row>
      ))}
    </List>
  )
}

/** Text that the module shows instead of records, for example while they are loading. */
export const ModuleNote = ({ children }: { children: ReactNode }) => (
  <p className="qv-module-empty">{children}</p>
)
