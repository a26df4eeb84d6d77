/*
 * Shows the steps for installing the chat: the widget key, the allowed websites, and the code or
 * guide for the chosen method. The key comes from `embed` or, if that has none, from a request
 * that makes the service create one. The result is merged into a copy of `embed`, from which the
 * snippet and the PHP file are built. The parent holds the selected method, while the websites
 * section loads and saves its own data.
 */
import { useState } from 'react'
import { useCopyToClipboard, useLoad } from '../../../kit/data/index.ts'
import {
  Button,
  HintText,
  IconButton,
  Notice,
  PanelTabs,
  TextField,
  CopyButton,
} from '../../../kit/ui/index.ts'
import type { WidgetEmbed } from '../chats.ts'
import { ChatWebsitesSettings } from './ChatWebsitesSettings.tsx'
import { buildWidgetPhpInclude, buildWidgetSnippet } from './embed.ts'
import { WidgetPlacementGuide } from './WidgetPlacementGuide.tsx'
import { loadOrCreateChatWidgetKey } from './websites.ts'

/**
 * The order here is the order of the tabs. `as const` keeps the values as literal types, from
 * which `InstallMethod` is derived, so a method added here also needs a block in the component
 * that renders it.
 */
const METHODS = [
  { value: 'snippet', label: 'Embed Snippet' },
  { value: 'placement', label: 'Placement & Styling' },
  { value: 'php', label: 'PHP Include' },
] as const

export type InstallMethod = (typeof METHODS)[number]['value']

/**
 * `embed.widget_key` may be empty, in which case the component obtains the key itself and doesn't
 * report it to the parent.
 */
interface ChatWidgetInstallProps {
  embed: WidgetEmbed
  method: InstallMethod
  onMethodChange: (method: InstallMethod) => void
  onClose: () => void
}

/** Instructions for adding the chat to a website. */
export function ChatWidgetInstall({
  embed,
  method,
  onMethodChange,
  onClose,
}: ChatWidgetInstallProps) {
  // Disabled when `embed` already has a key, because this request is a POST that can create one.
  // The existing key is part of the load's key, so a different value in `embed` counts as a
  // different load.
  const preparedKey = useLoad(['widget key', embed.widget_key], () => loadOrCreateChatWidgetKey(), {
    enabled: !embed.widget_key,
  })
  // The key from `embed` takes precedence. The empty string means that there is no key yet: it
  // disables the copy button and replaces the snippet with a notice.
  const key = embed.widget_key || preparedKey.data || ''
  // The code must be built from this copy. `embed` itself still has an empty key after one has
  // been prepared.
  const currentEmbed = { ...embed, widget_key: key }
  const { result, copy } = useCopyToClipboard()
  // Set from the outcome of each copy attempt, so a later successful copy hides the notice again.
  const [hasCopyFailed, setHasCopyFailed] = useState(false)
  return (
    <section className="qv-chat-install" aria-label="Install Chat Widget">
      <header>
        <div>
          <h3>Install Chat Widget</h3>
          <HintText>Add the Quorvin chat widget to any website — no framework required</HintText>
        </div>
        <IconButton icon="close" label="Close" onClick={onClose} />
      </header>

      <h4>1. Connect your WordPress plugin or embed widget</h4>
      <p>
        Both use this same auto-generated key and the allowed websites below. Existing keys stay
        unchanged.
      </p>
      <TextField label="Quorvin Server URL" value={embed.api_url} readOnly onChange={() => {}} />
      <div className="qv-chat-key">
        <TextField
          label="Widget key"
          placeholder="Preparing widget key…"
          value={key}
          readOnly
          onChange={() => {}}
        />
        <Button disabled={!key} onClick={async () => setHasCopyFailed(!(await copy(key)))}>
          {result === 'Copied' ? result : 'Copy key'}
        </Button>
      </div>
      {hasCopyFailed && (
        <Notice tone="error">Copy unavailable. Select the widget key and copy it manually.</Notice>
      )}
      {preparedKey.error && !key && (
        <Notice
          tone="error"
          retryLabel="Retry"
          retrying={preparedKey.refreshing}
          onRetry={() => void preparedKey.reload()}
        >
          {preparedKey.error}
        </Notice>
      )}
      <HintText>
        This public widget identifier is not your private API key. Both widgets answer as your
        account’s selected persona. Configure WordPress colors, fonts and logo under WordPress →
        Settings → Quorvin Widget.
      </HintText>

      <ChatWebsitesSettings />

      <h4>Install method</h4>
      <PanelTabs
        label="Install method"
        value={method}
        options={METHODS}
        onChange={onMethodChange}
      />
      {method === 'snippet' &&
        (key ? (
          <>
            <p>
              Paste this before the closing <code>&lt;/body&gt;</code> tag on any page:
            </p>
            <CopyableCode code={buildWidgetSnippet(currentEmbed)} />
            <HintText>
              Works on any website: static HTML, PHP, WordPress (without the plugin), Shopify,
              Squarespace, etc.
            </HintText>
          </>
        ) : (
          <Notice tone="error">
            <b>Widget key is being prepared.</b> If preparation fails, use Retry above.
          </Notice>
        ))}
      {method === 'placement' && <WidgetPlacementGuide />}
      {method === 'php' && (
        <>
          <p>
            For PHP sites, save this as <code>quorvin-widget.php</code> and include it in your
            layout:
          </p>
          <CopyableCode code={buildWidgetPhpInclude(currentEmbed)} />
          <HintText>
            Then in your layout: <code>{"<?php require_once 'quorvin-widget.php'; ?>"}</code> before{' '}
            <code>&lt;/body&gt;</code>
          </HintText>
        </>
      )}
    </section>
  )
}

/**
 * Displays and copies the same string, so what the user pastes is what they see. `translate="no"`
 * asks browsers not to translate the code.
 */
const CopyableCode = ({ code }: { code: string }) => (
  <div className="qv-chat-code">
    <pre translate="no">{code}</pre>
    <CopyButton text={code} label="Copy" />
  </div>
)
