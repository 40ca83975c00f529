/** Pages and files of windows that run no release. */
export const APP_SHELL_CACHE = "zelvo-app-shell-v2";
export const RUNTIME_ASSET_CACHE = "zelvo-runtime-assets-v2";
/** The release state and the windows' bindings. */
export const RELEASE_META_CACHE = "zelvo-release-metadata-v1";
export const RELEASE_FILE_CACHE_PREFIX = "zelvo-release-files-";
export const RELEASE_RUNTIME_CACHE_PREFIX = "zelvo-release-runtime-";

/** Holds a release's critical files, entry page and manifest. */
export const releaseCacheName = (releaseId: string) => RELEASE_FILE_CACHE_PREFIX + releaseId;
/** Holds the files of a release that load on first use. */
export const releaseRuntimeCacheName = (releaseId: string) => RELEASE_RUNTIME_CACHE_PREFIX + releaseId;

/** Cache keys, relative to the scope. */
export const RELEASE_STATE_KEY = "__zelvo_release_state__";
export const RELEASE_CACHE_MANIFEST_KEY = "__zelvo_release_manifest__";
export const RELEASE_CLIENT_BINDING_KEY = "__zelvo_release_client__/";
