export const useStoredWidth = (_key: string, { usual }: { usual: number }) => ({
  width: usual,
  onResizeStart: () => {},
  onResizeStep: () => {},
})
