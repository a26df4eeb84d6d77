import { ACCOUNT } from '../../company/company.ts'
import { refuse, type Call, type World } from '../../world/world.ts'
import blogSites from '../blog/sites.ts'
import items from '../creatives/items.ts'
import { getStarterPicture } from '../creatives/pictures.ts'
import files from '../files/files.ts'
import teamAccess from './access.ts'

interface Order {
  purpose: string
  prompt: string
  reference_mode: string
  image_options: string
  reference_image: File
}

interface Options {
  image_style?: string
  image_reference_ids?: number[]
}

const MB = 1024 * 1024
const PICTURES = ['image/jpeg', 'image/png', 'image/webp']

/**
 * Images for websites and newsletters: guidance for their style, and a model that saves new images
 * in My Files. Instructions that contain "refuse" are rejected.
 */
export default function publishingImages(world: World) {
  const sites = world.use(blogSites)
  const savedItems = world.use(items)
  const storedFiles = world.use(files)

  /** Prefers the brand kit that is named after the company. */
  const guidanceFor = (company: string, blog_defaults?: object) => {
    const brands = savedItems.all().filter(({ kind }) => kind === 'brand')
    const [first = company] = company.split(' ')
    return {
      brands: brands.map(({ id, name }) => ({ id, name })),
      auto_brand_id: brands.find(({ name }) => name.startsWith(first))?.id ?? null,
      ...(blog_defaults && { blog_defaults }),
    }
  }

  world.on('GET /api/website-manager/wordpress/sites/:id/image-allowance', ({ params }) => {
    const { site_name: name, style_config: style } = sites.get(params.id)
    return { success: true, image_guidance: guidanceFor(name, style.blog_image) }
  })
  world.on('GET /api/website-manager/qv-sites/:id/workspace/image-allowance', () => ({
    success: true,
    image_guidance: guidanceFor('Storm Damage Help'),
  }))
  world.on('GET /api/marketing/mailchimp/draft-designs/image-allowance', () => ({
    success: true,
    guidance: guidanceFor(ACCOUNT.name),
  }))

  world.on('POST /api/website-manager/wordpress/sites/:id/image', ({ params, ...call }) => {
    if (world.use(teamAccess).permission('wordpress_site', sites.get(params.id).id) !== 'work')
      throw refuse(403, 'Ask an administrator for Work access to make changes.')
    return draw(call)
  })
  world.on('POST /api/website-manager/qv-sites/:id/workspace/image', draw)

  function draw({ request, json }: Pick<Call, 'request' | 'json'>) {
    const { purpose, prompt, reference_mode: mode, ...order } = json<Order>()
    const { image_options = '{}', reference_image: reference } = order
    const options = JSON.parse(image_options) as Options
    if (!request.headers.get('x-client-request-id')) throw refuse(422, 'Give this request a name.')
    if (!prompt || !['page', 'post', 'event'].includes(purpose ?? ''))
      throw refuse(422, 'Enter what the image is for.')
    if (mode === 'edit' && (!reference || options.image_reference_ids?.length))
      throw refuse(422, 'Send the image to edit, and no other.')
    if (reference && !isPicture(reference))
      throw refuse(422, 'Use a JPEG, PNG or WebP image up to 8 MB.')
    const words = `${prompt} ${options.image_style ?? ''}`.toLowerCase()
    if (words.includes('refuse')) return REFUSED
    const { id } = storedFiles.add({
      content: new File([getStarterPicture(words)], 'website-image.webp', { type: 'image/webp' }),
      title: 'Website image',
      origin: 'outputs',
      madeFrom: options.image_reference_ids ?? [],
    })
    return { success: true, status: 'succeeded', result: { provider: { file_id: id } } }
  }
  return { guidanceFor }
}

const REFUSED = {
  success: false,
  status: 'failed',
  error: 'This image can’t be made. Try different words.',
}

const isPicture = ({ type, size }: File) => PICTURES.includes(type) && size > 0 && size <= 8 * MB
