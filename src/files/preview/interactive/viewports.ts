/** Viewport sizes in which the user can try a page, in CSS pixels. */
export const PREVIEW_VIEWPORTS = [
  { id: 'fit', label: 'Fit panel', width: 0, height: 600 },
  { id: 'desktop', label: 'Desktop · 1440', width: 1440, height: 900 },
  { id: 'tablet', label: 'Tablet · 768', width: 768, height: 1024 },
  { id: 'mobile', label: 'Mobile · 390', width: 390, height: 844 },
  { id: 'letter', label: 'Letter · 8.5 × 11 in', width: 816, height: 1056 },
  { id: 'a4', label: 'A4 · 210 × 297 mm', width: 794, height: 1123 },
] as const

export type ViewportId = (typeof PREVIEW_VIEWPORTS)[number]['id']

export interface Size {
  width: number
  height: number
}

/**
 * Returns the size of the previewed page, and the factor by which it is scaled down to fit the
 * preview area.
 */
export function getPreviewSizeAndScale(
  viewportId: ViewportId,
  isLandscape: boolean,
  previewArea: Size,
): Size & { scale: number } {
  const selectedViewport = PREVIEW_VIEWPORTS.find((viewport) => viewport.id === viewportId)
  if (!selectedViewport?.width) return { ...previewArea, scale: 1 }
  const { width, height } = isLandscape
    ? { width: selectedViewport.height, height: selectedViewport.width }
    : selectedViewport
  return { width, height, scale: Math.min(1, previewArea.width / width) }
}
