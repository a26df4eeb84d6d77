import type { DesignElement, DesignPage } from '../../../src/creatives/document/records.ts'

/** The data of each file that is shown. */
type Pictures = ReadonlyMap<number, string>

/** A page as a picture. Letters are guessed, not measured, so its lines may break elsewhere. */
export const drawPage = (
  { width, height, background, elements }: DesignPage,
  pictures: Pictures,
): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}">
<rect width="100%" height="100%" fill="${escape(background)}"/>
${elements.map((element) => drawElement(element, pictures)).join('\n')}
</svg>`

function drawElement(element: DesignElement, pictures: Pictures): string {
  const { x, y, width, height, rotation = 0, opacity = 1 } = element
  const turn = rotation && ` transform="rotate(${rotation} ${x + width / 2} ${y + height / 2})"`
  return `<g opacity="${opacity}"${turn || ''}>${bodyOf(element, pictures)}</g>`
}

function bodyOf(element: DesignElement, pictures: Pictures): string {
  const { x, y, width, height } = element
  const box = `x="${x}" y="${y}" width="${width}" height="${height}"`
  const fill = `fill="${escape(element.fill)}"`
  switch (element.type) {
    case 'rect':
      return `<rect ${box} rx="${element.radius ?? 0}" ${fill}/>`
    case 'ellipse':
      return `<ellipse cx="${x + width / 2}" cy="${y + height / 2}" rx="${width / 2}" ry="${height / 2}" ${fill}/>`
    case 'image': {
      const fit = element.image_fit === 'cover' ? 'slice' : 'meet'
      const source = pictures.get(element.file_id ?? 0) ?? ''
      return `<svg ${box}><image width="100%" height="100%" preserveAspectRatio="xMidYMid ${fit}" href="${escape(source)}"/></svg>`
    }
    case 'path': {
      const points = element.path.points.map(([px, py]) => `${x + px * width} ${y + py * height}`)
      const { closed, stroke, stroke_width } = element.path
      const paint = closed ? fill : 'fill="none"'
      return `<path d="M${points.join('L')}${closed ? 'Z' : ''}" ${paint} stroke="${escape(stroke)}" stroke-width="${stroke_width}"/>`
    }
    case 'text': {
      const { font = 'Arial', font_size = 24, line_height = 1.2, bold, align = 'left' } = element
      const place = { left: 0, center: 0.5, right: 1 }[align]
      const anchor = { left: 'start', center: 'middle', right: 'end' }[align]
      const lines = breakLines(element.text, element.wrap ? width / (font_size * 0.53) : Infinity)
      const spans = lines.map(
        (line, row) =>
          `<tspan x="${x + width * place}" y="${y + font_size * (1 + row * line_height)}">${escape(line)}</tspan>`,
      )
      return `<text font-family="${escape(font)}" font-size="${font_size}" font-weight="${bold ? 700 : 400}" text-anchor="${anchor}" ${fill}>${spans.join('')}</text>`
    }
  }
}

const breakLines = (text: string, letters: number): string[] =>
  text.split('\n').flatMap((paragraph) => {
    const lines = ['']
    for (const word of paragraph.split(' ')) {
      const line = `${lines.at(-1)} ${word}`.trim()
      if (line.length > letters && lines.at(-1)) lines.push(word)
      else lines[lines.length - 1] = line
    }
    return lines
  })

const escape = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.codePointAt(0)};`)
