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
  ListOrStatus,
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
  type AssetChange,
  type loadCampaignAssets,
} from './assets.ts'

interface SavedAssetsProps {
  campaignId: number
  assets: Loaded<Awaited<ReturnType<typeof loadCampaignAssets>>>
  toast: (text: string) => void
}

/** All saved texts and images of a campaign, grouped by type. */
export function SavedAssets({ campaignId, assets, toast }: SavedAssetsProps) {
  const action = useActionRunner()
  const groups = groupAssetsByType(assets.data?.assets ?? [])
  // Long lists only render their first assets until the user scrolls down.
  const renderedList = useIncrementallyRenderedList(
    groups.flatMap((group) => group.assets),
    campaignId,
  )
  const renderedGroups = getRenderedGroups(groups, new Set(renderedList.items))

  const replaceAssetInList = (asset: Asset) =>
    assets.setData((current) => ({
      ...current,
      assets: current.assets.map((each) => (each.id === asset.id ? asset : each)),
    }))
  const saveAssetChange = async (asset: Asset, change: AssetChange) => {
    await assets.changeOptimistically({
      update: (current) => ({
        ...current,
        assets: current.assets.map((each) =>
          each.id === asset.id ? { ...each, ...change } : each,
        ),
      }),
      save: async () => replaceAssetInList(await updateCampaignAsset(campaignId, asset.id, change)),
    })
    toast('Updated the Campaign asset.')
  }
  const removeAsset = ({ id, type, content }: Asset) =>
    void action.run(
      `asset ${id}`,
      isGeneratedMediaAssetType(type) ? getAssetTypeLabel(type) : truncateWithEllipsis(content, 60),
      async () => {
        await deleteCampaignAsset(campaignId, id)
        assets.setData((current) => ({
          ...current,
          assets: current.assets.filter((each) => each.id !== id),
        }))
        toast('Removed the Campaign asset.')
      },
    )
  return (
    <ListOrStatus
      loadState={assets}
      count={assets.data?.assets.length}
      empty={{
        icon: 'image',
        title: 'No assets saved yet.',
        text: 'Create copy or an image above, or use Save to Campaign on a Quorvin response to keep it here.',
      }}
    >
      {renderedGroups.map(({ type, assets: allAssets, renderedAssets }) => (
        <section key={type} aria-label={getAssetTypeLabel(type)} data-qv-group="">
          <header className="qv-campaigns-heading">
            <h3>
              {getAssetTypeLabel(type)} ({allAssets.length})
            </h3>
            {allAssets.length > 1 && !isGeneratedMediaAssetType(type) && (
              <CopyAllAssetsButton assets={allAssets} />
            )}
          </header>
          <PlainList className="qv-campaigns-assets">
            {renderedAssets.map((asset) => (
              <AssetCard
                key={asset.id}
                asset={asset}
                busy={action.isBusy(`asset ${asset.id}`)}
                error={action.getError(`asset ${asset.id}`)}
                onChange={(change) => saveAssetChange(asset, change)}
                onDelete={() => removeAsset(asset)}
              />
            ))}
          </PlainList>
        </section>
      ))}
      <LoadMoreAtListEnd list={renderedList} />
    </ListOrStatus>
  )
}

/** Adds to each group which of its assets to render, and leaves out groups without any. */
const getRenderedGroups = (
  groups: ReturnType<typeof groupAssetsByType>,
  assetsToRender: ReadonlySet<Asset>,
) =>
  groups
    .map((group) => ({
      ...group,
      renderedAssets: group.assets.filter((asset) => assetsToRender.has(asset)),
    }))
    .filter(({ renderedAssets }) => renderedAssets.length > 0)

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
  onChange: (change: AssetChange) => Promise<unknown>
  onDelete: () => void
}

function AssetCard({ asset, busy, error, onChange, onDelete }: AssetCardProps) {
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
              onSave={(text) => onChange({ variant_label: text || null })}
            />
            <CheckboxField
              label="winner"
              assistantFieldName="assetWinner"
              value={isWinner}
              onChange={(is_winner) =>
                void winnerAction.run(`winner ${is_winner}`, () => onChange({ is_winner }))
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
