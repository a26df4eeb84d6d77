/*
 * Builds the starting content of a site template: four page layouts filled with placeholder
 * sections, an empty style and no pictures. The raw object passes through the same reader as
 * loaded templates, which fills in the style. Each call creates a new key, so a caller that only
 * wants to replace the pages of an open template has to take just the layouts from the result.
 */
import { createUuid } from '../../../lib/ids.ts'
import type { Fields } from '../../../lib/read.ts'
import { readSiteTemplate, type SiteSection, type SiteTemplate } from './template.ts'

/** Creates a site template with placeholder texts. */
export function newSiteTemplate(base = 'qv-starter'): SiteTemplate {
  // Only this base changes the hero heading and the service names. Any other base gets the neutral
  // texts.
  const isItServices = base === 'it-services'
  const services = isItServices
    ? ['Managed IT', 'Cybersecurity', 'Cloud & backup']
    : ['Service one', 'Service two', 'Service three']
  // Paired with the services by index, so both lists need the same length. For example, index 1
  // joins "Service two" with "Describe the work included."
  const descriptions = [
    'Describe the outcome you provide.',
    'Describe the work included.',
    'Describe the next step.',
  ]
  // Reading the template adds the default style.
  return readSiteTemplate({
    schema: 'qv_site_template_v1',
    key: `qv-design-${createUuid().slice(0, 8)}`,
    name: 'My website design',
    base,
    style: {},
    layouts: {
      home: [
        siteSection(
          'hero',
          isItServices
            ? 'Technology that works for your business'
            : 'Make a strong first impression',
          '<p>Explain who you help and what makes your business different.</p>',
        ),
        siteSection('services_grid', 'How we help', '', {
          items: services.map((title, index) => ({ title, text: descriptions[index] })),
        }),
        siteSection('text_image', 'A practical approach'),
        siteSection('faq', 'Your questions answered'),
        siteSection('cta', 'Let’s talk', '', {
          button_label: 'Contact us',
          button_url: '/contact',
        }),
      ],
      interior: [siteSection('hero', 'Page title'), siteSection('text', 'The details')],
      service: [
        siteSection('hero', 'Our services'),
        siteSection('text_image', 'How it works'),
        siteSection('cta', 'Get in touch'),
      ],
      contact: [siteSection('hero', 'Contact us'), siteSection('contact_form', 'Send a message')],
    },
    assets: {},
  })!
}

export const siteSection = (
  section_type: string,
  heading: string,
  content_html = '',
  settings: Fields = {},
): SiteSection => ({ section_type, heading, content_html, settings, is_visible: 1 })
