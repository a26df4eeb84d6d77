type Attributes = Record<string, string | (() => void)>

/**
 * Creates an element with attributes, listeners (`onclick`) and children. Strings are added as
 * text, not as HTML.
 */
export function createElement<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  attributes: Attributes = {},
  ...children: (Node | string)[]
): HTMLElementTagNameMap[Tag] {
  const newElement = document.createElement(tag)
  for (const [name, value] of Object.entries(attributes))
    if (typeof value === 'string') newElement.setAttribute(name, value)
    else newElement.addEventListener(name.slice(2), value)
  newElement.append(...children)
  return newElement
}

/**
 * Button that ignores clicks while its work is running. It isn't `disabled`, because it would then
 * lose the focus.
 */
export function createAsyncButton(
  attributes: Attributes,
  label: string,
  work: () => Promise<unknown>,
): HTMLButtonElement {
  const button = createElement(
    'button',
    { type: 'button', ...attributes, onclick: () => void handleClick() },
    label,
  )
  async function handleClick() {
    if (button.ariaDisabled) return
    button.ariaDisabled = 'true'
    await work()
    button.ariaDisabled = null
  }
  return button
}
