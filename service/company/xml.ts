/**
 * Escapes text for XML, HTML and SVG. Removes control characters, because these formats don't allow
 * them.
 */
export const escapeXml = (text: string): string =>
  text.replace(/[&<>"]/g, (sign) => `&#${sign.codePointAt(0)};`).replace(/[^\P{Cc}\t\n\r]/gu, '')

/** Returns the text of an XML fragment, without its tags. */
export const getXmlText = (xml: string): string =>
  xml
    .replace(/<[^>]*>/g, '')
    .replace(/&(?:#x([\da-f]{1,5})|#(\d{1,6})|(\w+));/gi, (sign, hex, decimal, name) =>
      name
        ? (NAMED[name] ?? sign)
        : String.fromCodePoint(hex ? Number.parseInt(hex, 16) : Number(decimal)),
    )

const NAMED: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" }
