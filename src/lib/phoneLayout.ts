/** Whether panels take their phone layout: a touch laptop keeps the wide one in a narrow window. */
export function isPhoneLayout(view: Window): boolean {
  const coarse = view.matchMedia('(any-pointer: coarse)').matches
  const shortSide = Math.min(view.screen.width, view.screen.height)
  return coarse && shortSide > 0 ? shortSide < 600 : view.innerWidth < 768
}
