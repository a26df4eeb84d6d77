import { providerSignIn } from '../../lib/providerSignIn.ts'
import { openPanelOrDialog } from '../panels/openPanelOrDialog.ts'
import {
  getTourOrTutorialsFromUrl,
  getPanelsFromUrl,
  getReviewPanelFromUrl,
} from '../panels/panelsFromUrl.ts'
import type { App } from '../state/app.ts'
import type { Step } from './steps.ts'

/**
 * Opens the panel, tour or tutorials that the URL asks for. If it asks for one of them, its other
 * parameters are ignored, and the last conversation of this tab is displayed.
 */
export const openFromUrl: Step = (app) => {
  const query = new URLSearchParams(location.search)
  if (openPanelsFromUrl(app, query) || openTourOrTutorialsFromUrl(app, query))
    history.replaceState(history.state, '', location.pathname)
  // Keep the parameter in the URL, so that a reload opens the document review again.
  else openReviewPanelFromUrl(app, query)
  providerSignIn.end()
}

function openPanelsFromUrl(app: App, query: URLSearchParams): boolean {
  const openings = getPanelsFromUrl(app, query)
  for (const { panel, target } of openings) app.panels.open(panel, target)
  return openings.length > 0
}

function openTourOrTutorialsFromUrl(app: App, query: URLSearchParams): boolean {
  const destination = getTourOrTutorialsFromUrl(query)
  if (destination) openPanelOrDialog(app, destination)
  return destination !== null
}

function openReviewPanelFromUrl({ panels }: App, query: URLSearchParams) {
  const reviewPanel = getReviewPanelFromUrl(query)
  if (reviewPanel) panels.open(reviewPanel.panel, reviewPanel.target)
}
