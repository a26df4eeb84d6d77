import { useId } from 'react'
import {
  useActionRunner,
  useCopyToClipboard,
  useIncrementallyRenderedList,
  type Loaded,
} from '../../../kit/data/index.ts'
import {
  ArtworkImage,
  AuthImage,
  Button,
  CheckboxField,
  CopyButton,
  InlineEditableText,
  HintText,
  IconButton,
  LoadMoreAtListEnd,
  ListStatusMessages,
  PlainList,
  ActionError,
} from '../../../kit/ui/index.ts'
import { truncateWithEllipsis } from '../../../lib/text.ts'
import { formatDate } from '../../../lib/time.ts'
import { resolveAssetUrl } from '../../../lib/urls.ts'
import {
  deleteCampaignAsset,
  groupAssetsByType,
  isGeneratedMediaAssetType,
  getAssetTypeLabel,
  updateCampaignAsset,
  type Asset,
  type loadCampaignAssets,
} from './assets.ts'

interface SavedAssetsProps {
  campaign: number
  assets: Loaded<Awaited<ReturnType<typeof loadCampaignAssets>>>
  toast: (text: string) => void
}

/** All saved texts and images of a campaign, grouped by type. */
export function SavedAssets({ campaign, assets, toast }: SavedAssetsProps) {
  const action = useActionRunner()
  const groups = groupAssetsByType(assets.data?.assets ?? [])
  const renderedAssets = useIncrementallyRenderedList(
    groups.flatMap((group) => group.assets),
    campaign,
  )
  const visibleAssets = new Set(renderedAssets.items)

  const replaceAssetInList = (asset: Asset) =>
    assets.setData((current) => ({
      ...current,
      assets: current.assets.map((each) => (each.id === asset.id ? asset : each)),
    }))
  /**
   * Changes a saved text or image. Saves one change at a time, so that quick edits of the variant
   * and the "winner" checkbox don't overwrite each other.
   */
  const saveAssetChanges = async (
    asset: Asset,
    changes: Partial<Pick<Asset, 'variant_label' | 'is_winner'>>,
  ) => {
    const json =
      changes.is_winner === undefined
        ? { variant_label: changes.variant_label || null }
        : { is_winner: changes.is_winner ? (1 as const) : (0 as const) }
    await assets.changeOptimistically(
      async () => replaceAssetInList(await updateCampaignAsset(campaign, asset.id, json)),
      (current) => ({
        ...current,
        assets: current.assets.map((each) =>
          each.id === asset.id ? { ...each, ...changes } : each,
        ),
      }),
    )
    toast('Updated the Campaign asset.')
  }
  const removeAsset = ({ id, type, content }: Asset) =>
    void action.run(
      `asset ${id}`,
      isGeneratedMediaAssetType(type) ? getAssetTypeLabel(type) : truncateWithEllipsis(content, 60),
      async () => {
        await deleteCampaignAsset(campaign, id)
        assets.setData((current) => ({
          ...current,
          assets: current.assets.filter((each) => each.id !== id),
        }))
        toast('Removed the Campaign asset.')
      },
    )
  return (
    <ListStatusMessages
      loadState={assets}
      count={assets.data?.assets.length}
      empty={{
        icon: 'image',
        title: 'No assets saved yet.',
        text: 'Create copy or an image above, or use Save to Campaign on a Quorvin response to keep it here.',
      }}
    >
      {groups
        .filter((group) => group.assets.some((asset) => visibleAssets.has(asset)))
        .map(({ type, assets: groupAssets }) => (
          <section key={type} aria-label={getAssetTypeLabel(type)} data-qv-group="">
            <header className="qv-campaigns-heading">
              <h3>
                {getAssetTypeLabel(type)} ({groupAssets.length})
              </h3>
              {groupAssets.length > 1 && !isGeneratedMediaAssetType(type) && (
                <CopyAllAssetsButton assets={groupAssets} />
              )}
            </header>
            <PlainList className="qv-campaigns-assets">
              {groupAssets
                .filter((asset) => visibleAssets.has(asset))
                .map((asset) => (
                  <AssetCard
                    key={asset.id}
                    asset={asset}
                    busy={action.isBusy(`asset ${asset.id}`)}
                    error={action.getError(`asset ${asset.id}`)}
                    onUpdate={(part) => saveAssetChanges(asset, part)}
                    onDelete={() => removeAsset(asset)}
                  />
                ))}
            </PlainList>
          </section>
        ))}
      <LoadMoreAtListEnd list={renderedAssets} />
    </ListStatusMessages>
  )
}

function CopyAllAssetsButton({ assets }: { assets: readonly Asset[] }) {
  const { result, copy } = useCopyToClipboard(1200)
  return (
    <Button
      size="small"
      tone="quiet"
      onClick={() => void copy(assets.map(({ content }) => content).join('\n'))}
    >
      {result === 'Copied' ? '✓ Copied' : (result ?? `Copy all ${assets.length}`)}
    </Button>
  )
}

interface AssetCardProps {
  asset: Asset
  busy: boolean
  error: string | null
  onUpdate: (part: Partial<Pick<Asset, 'variant_label' | 'is_winner'>>) => Promise<unknown>
  onDelete: () => void
}

function AssetCard({ asset, busy, error, onUpdate, onDelete }: AssetCardProps) {
  const { type, content, variant_label: label, is_winner: isWinner } = asset
  const winnerAction = useActionRunner()
  const contentId = useId()
  return (
    <li className="qv-shape-container">
      <div className="qv-campaigns-asset">
        {type === 'image_generated' ? (
          <AssetImage asset={asset} />
        ) : (
          <p id={contentId} className="qv-campaigns-text">
            {content}
          </p>
        )}
        <span className="qv-campaigns-actions">
          {!isGeneratedMediaAssetType(type) && <CopyButton text={content} />}
          <IconButton
            icon="delete"
            label="Delete asset"
            aria-describedby={contentId}
            busy={busy}
            onClick={onDelete}
          />
        </span>
      </div>
      <footer className="qv-campaigns-facts">
        {type !== 'image_generated' && (
          <>
            <InlineEditableText
              label="Variant"
              assistantFieldName="assetVariant"
              placeholder="Variant (e.g. A)"
              whenEmpty="save"
              value={label ?? ''}
              onSave={(text) => onUpdate({ variant_label: text || null })}
            />
            <CheckboxField
              label="winner"
              assistantFieldName="assetWinner"
              value={isWinner}
              onChange={(is_winner) =>
                void winnerAction.run(`winner ${is_winner}`, () => onUpdate({ is_winner }))
              }
            />
          </>
        )}
        <time>{formatDate(asset.created_at)}</time>
      </footer>
      <ActionError>{error}</ActionError>
      <ActionError>{winnerAction.error}</ActionError>
    </li>
  )
}

function AssetImage({ asset: { content, asset_metadata: facts } }: { asset: Asset }) {
  const size = facts?.size_label || facts?.size_preset
  const generatedBy = [facts?.provider, facts?.model].filter(Boolean).join('/')
  return (
    <figure>
      {facts && facts.my_files_file_id > 0 ? (
        <AuthImage
          fileId={facts.my_files_file_id}
          src={resolveAssetUrl(content)}
          alt="Generated ad"
          loading="lazy"
        />
      ) : (
        <ArtworkImage src={content} alt="Generated ad" loading="lazy" />
      )}
      {facts && (
        <figcaption>
          <HintText>{[size, generatedBy].filter(Boolean).join(' · ')}</HintText>
        </figcaption>
      )}
    </figure>
  )
}
