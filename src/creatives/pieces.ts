import { lazyPiece } from '../kit/ui/lazyPiece.tsx'

/** Chooses a saved brand kit for any tool: `<BrandKitPicker companyId={…} onApply={…} />`. */
export const BrandKitPicker = lazyPiece(
  () => import('./brands/picker/BrandKitPicker.tsx'),
  () => null,
)
