import { useState, type ReactNode } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'
import {
  Button,
  Card,
  Cards,
  ErrorNotices,
  HintText,
  PlainList,
  ActionError,
  Section,
  SelectField,
  ServiceDownload,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import { path } from '../../../lib/urls.ts'
import {
  brandAssets,
  brandLibrary,
  type BrandKit,
  type ResolvedBrandAsset,
} from '../../document/brand.ts'
import type { SavedItem } from '../../items/records.ts'
import { BrandAssetPicture } from '../BrandAssetPicture.tsx'
import { NO_KIT, useBrandKits, useSavedBrandKit } from '../useSavedBrandKit.ts'
import './picker.css'

export interface BrandKitPickerProps {
  disabled?: boolean
  /** If set, kits that belong to another company can't be used. */
  companyId?: number | null | undefined
  /** Label of the button that calls `onApply`. Defaults to "Apply brand". */
  actionLabel?: string
  onApply?: (kit: SavedItem<BrandKit>) => unknown
  /** Called when the user wants to use an asset of the kit, such as a logo. */
  onAsset?: ((asset: ResolvedBrandAsset) => unknown) | undefined
  /** Returns whether `onAsset` can use an asset. By default, it can use all of them. */
  acceptAsset?: (asset: ResolvedBrandAsset) => boolean
  /** Called when the user wants to open a copy of a saved design from the kit. */
  onDesign?: ((asset: ResolvedBrandAsset) => unknown) | undefined
  /** Name of the kit that the current design uses. */
  currentName?: string | undefined
}

/** Lets the user choose a saved kit, and then apply it or use its assets. */
export default function BrandKitPicker(props: BrandKitPickerProps) {
  const { disabled = false, companyId, actionLabel = 'Apply brand', onApply, currentName } = props
  const { onAsset, acceptAsset = () => true, onDesign } = props
  const [selectedId, setSelectedId] = useState(NO_KIT)
  const kitList = useBrandKits()
  const { listEntry, kitLoad } = useSavedBrandKit(selectedId, companyId)
  const { run, busy, error } = useActionRunner()
  const loadedKit = listEntry && !kitLoad.error ? kitLoad.data : undefined
  const isDisabled = disabled || busy
  const reloadBrandKits = () => {
    void kitList.reload()
    if (listEntry) void kitLoad.reload()
  }
  const names = kitList.data?.map(({ id, name }) => ({ value: id, label: name })) ?? []
  const emptyLabel = kitList.data?.length === 0 ? 'No saved kits yet' : 'Choose a saved kit…'
  return (
    <div className="qv-brand-picker">
      <Toolbar>
        <SelectField
          label="Brand kit"
          aria-label="Choose brand kit"
          value={listEntry ? selectedId : NO_KIT}
          disabled={isDisabled || !kitList.data}
          onChange={setSelectedId}
          options={[
            { value: NO_KIT, label: kitList.loading ? 'Loading kits…' : emptyLabel },
            ...names,
          ]}
        />
        <Button
          tone="quiet"
          icon="refresh"
          busy={kitList.refreshing || kitLoad.loading}
          disabled={isDisabled}
          onClick={reloadBrandKits}
        >
          Refresh kits
        </Button>
        {onApply && (
          <Button
            tone="primary"
            busy={busy}
            disabled={disabled || !loadedKit}
            onClick={() => loadedKit && void run('apply', () => onApply(loadedKit))}
          >
            {actionLabel}
          </Button>
        )}
      </Toolbar>
      {currentName && (
        <HintText>
          Current design: {currentName} · saved appearance stays unchanged until you apply a kit.
        </HintText>
      )}
      <ErrorNotices loadState={kitList} />
      {listEntry && <ActionError>{kitLoad.error}</ActionError>}
      <ActionError>{error}</ActionError>
      {loadedKit && (
        <BrandKitDetails
          kit={loadedKit}
          disabled={isDisabled}
          onAsset={onAsset}
          acceptAsset={acceptAsset}
          onDesign={onDesign}
          run={(work) => void run('use', work)}
        />
      )}
    </div>
  )
}

interface AssetActionProps extends Pick<BrandKitPickerProps, 'onAsset' | 'onDesign'> {
  disabled: boolean
  acceptAsset: (asset: ResolvedBrandAsset) => boolean
  run: (work: () => unknown) => void
}

interface KitDetailsProps extends AssetActionProps {
  kit: SavedItem<BrandKit>
}

function BrandKitDetails({ kit, ...assetActions }: KitDetailsProps) {
  const { colors, heading_font, body_font } = kit.data
  const assets: ResolvedBrandAsset[] = kit.library_assets ?? brandAssets(kit.data)
  return (
    <>
      <div className="qv-brand-picker-look">
        <PlainList aria-label="Colors">
          {colors.map((color, index) => (
            <li key={index} title={color} style={{ background: color }} />
          ))}
        </PlainList>
        <span>
          {heading_font} / {body_font}
        </span>
      </div>
      {(assetActions.onAsset || assetActions.onDesign) && (
        <Section title={`Approved assets · ${assets.length}`}>
          <Cards size="small" aria-label="Approved assets">
            {assets.map((asset, index) => (
              <BrandAssetCard key={index} asset={asset} {...assetActions} />
            ))}
          </Cards>
        </Section>
      )}
      <BrandRules brand={kit.data} />
    </>
  )
}

interface AssetCardProps extends AssetActionProps {
  asset: ResolvedBrandAsset
}

function BrandAssetCard(props: AssetCardProps) {
  const { asset, disabled, onAsset, onDesign, acceptAsset, run } = props
  const { file_id, design_id, title, role, notes, available } = asset
  const isDisabled = disabled || available === false
  const renderUseAssetButton = (
    label: string,
    onUse: ((asset: ResolvedBrandAsset) => unknown) | undefined,
  ) =>
    onUse && (
      <Button
        size="small"
        aria-label={`${label}: ${title}`}
        disabled={isDisabled}
        onClick={() => run(() => onUse(asset))}
      >
        {label}
      </Button>
    )
  return (
    <Card
      picture={<BrandAssetPicture asset={asset} />}
      title={title}
      note={titleCaseKey(role)}
      actions={
        <>
          {file_id && (
            <ServiceDownload
              size="small"
              href={path`/api/files/${file_id}/download`}
              aria-label={`Download ${title}`}
            >
              Download
            </ServiceDownload>
          )}
          {design_id && renderUseAssetButton('Use layout copy', onDesign)}
          {file_id && acceptAsset(asset) && renderUseAssetButton('Use this asset', onAsset)}
        </>
      }
    >
      {notes && <p>{notes}</p>}
      {available === false && (
        <HintText>Unavailable or changed. Update this reference in Brand Kits.</HintText>
      )}
    </Card>
  )
}

function BrandRules({ brand }: { brand: BrandKit }): ReactNode {
  const { guidelines, messaging } = brandLibrary(brand)
  const rules = Object.entries({ ...guidelines, ...messaging }).filter(([, text]) => text)
  if (rules.length === 0) return null
  return (
    <Section title="Brand rules & messaging">
      <dl className="qv-brand-rules">
        {rules.map(([key, text]) => (
          <div key={key}>
            <dt>{key.replaceAll('_', ' ')}</dt>
            <dd>{text}</dd>
          </div>
        ))}
      </dl>
    </Section>
  )
}
