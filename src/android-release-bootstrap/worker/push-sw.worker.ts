/*
 * Connects the browser's service worker events to the release worker and the notification helpers.
 * The browser's caches, fetch, clock and windows are passed in here, so the release logic does not
 * reach for these globals itself. Each handler hands its pending work to the event, which keeps
 * the worker alive until it is done.
 */
import type { ReleasePublicKeys } from "../format/manifest";
import { broadcastClientMessage } from "./context";
import { describeNotification, openNotificationTarget, readPushPayload } from "./notifications";
import { createReleaseWorker } from "./release-worker";

declare const self: ServiceWorkerGlobalScope;
/** The server declares this in front of the script. */
declare const RELEASE_PUBLIC_KEYS: ReleasePublicKeys;

const { scope } = self.registration;
const windows = () => self.clients.matchAll({ type: "window", includeUncontrolled: true });

const worker = createReleaseWorker({
  scope,
  publicKeys: Object.freeze(RELEASE_PUBLIC_KEYS),
  userAgent: navigator.userAgent,
  caches,
  // Wrapped because the browser's `fetch` fails when it is called as a method of another object.
  fetch: (request, init) => fetch(request, init),
  windows,
  now: Date.now,
  logger: console,
});

self.addEventListener("install", (event) => event.waitUntil(worker.install().then(() => self.skipWaiting())));

self.addEventListener("activate", (event) => {
  // Claiming makes pages that are already open use this worker without a reload.
  event.waitUntil(worker.activate().then(() => self.clients.claim()));
});

self.addEventListener("fetch", (event) => {
  const response = worker.respond(event);
  // Without a response the browser handles the request as usual. The call has to happen while the
  // event is being dispatched, not after an await.
  if (response) event.respondWith(response);
});

self.addEventListener("message", (event) => {
  // A sender that is not a window or worker client gets an empty id. The result is posted only if
  // the sender supplied a port.
  const reply = worker.reply(event.data, event.source instanceof Client ? event.source.id : "");
  if (reply) event.waitUntil(reply.then((result) => event.ports[0]?.postMessage(result)));
});

self.addEventListener("push", (event) => {
  const payload = readPushPayload(event.data?.text());
  const { title, options } = describeNotification(payload, scope);
  const told = broadcastClientMessage({ windows }, { type: "ZELVO_PUSH", payload });
  event.waitUntil(told.then(() => self.registration.showNotification(title, options)));
});

self.addEventListener("notificationclick", (event) => {
  event.notification.close();
  const openWindow = (url: string) => self.clients.openWindow(url);
  event.waitUntil(
    windows().then((open) =>
      openNotificationTarget(event.notification.data, location.origin, open, openWindow),
    ),
  );
});
