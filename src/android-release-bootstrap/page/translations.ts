/**
 * Holds the start page's texts in four languages and picks one from the browser's list of
 * preferred languages. The English texts serve twice: they are the fallback, and their shape is
 * the type that the other languages must match.
 */
const en = {
  lang: "en",
  title: "Secure start-up",
  preparing: "Preparing the verified updater…",
  registering: "Registering the verified updater…",
  staging: "Preparing the stable channel…",
  starting: "Verified release ready. Starting the game…",
  failed: "The game did not start. No gameplay code was loaded.",
  recovery: "Reload the page. If it keeps failing, open the game again later.",
  retry: "Try again",
  // A function, because the place of the host name differs between languages. The screen shows
  // this text instead of `recovery`, not next to it.
  storageBlocked: (host: string) =>
    `Your browser is blocking cookies/site data for this game, so the secure updater cannot install. Allow cookies for ${host} in your privacy settings and reload.`,
};

/**
 * Derived from the English object, so a new key there fails to compile until each language has it.
 */
export type BootstrapTranslation = typeof en;

/**
 * Keys are the two lowercase letters that the lookup produces. `lang` is a separate value, written
 * to the page's lang attribute: the key "pt" gives "pt-BR".
 */
const TRANSLATIONS: Readonly<Record<string, BootstrapTranslation>> = {
  en,
  pt: {
    lang: "pt-BR",
    title: "Inicialização segura",
    preparing: "Preparando o atualizador verificado…",
    registering: "Registrando o atualizador verificado…",
    staging: "Preparando o canal stable…",
    starting: "Release verificado pronto. Iniciando o jogo…",
    failed: "O jogo não foi iniciado. Nenhum código de gameplay foi carregado.",
    recovery: "Recarregue a página. Se continuar falhando, abra o jogo de novo mais tarde.",
    retry: "Tentar novamente",
    // The parameter gets its type from the Record above.
    storageBlocked: (host) =>
      `Seu navegador está bloqueando cookies/dados de sites para o jogo, então o atualizador seguro não consegue instalar. Libere cookies para ${host} nas configurações de privacidade e recarregue.`,
  },
  es: {
    lang: "es",
    title: "Inicio seguro",
    preparing: "Preparando el actualizador verificado…",
    registering: "Registrando el actualizador verificado…",
    staging: "Preparando el canal stable…",
    starting: "Versión verificada lista. Iniciando el juego…",
    failed: "El juego no se inició. No se cargó ningún código de juego.",
    recovery: "Recarga la página. Si sigue fallando, abre el juego de nuevo más tarde.",
    retry: "Intentar de nuevo",
    storageBlocked: (host) =>
      `Tu navegador está bloqueando cookies/datos de sitios para el juego, así que el actualizador seguro no puede instalarse. Permite cookies para ${host} en la configuración de privacidad y recarga.`,
  },
  ja: {
    lang: "ja",
    title: "安全な起動",
    preparing: "検証済みアップデーターを準備しています…",
    registering: "検証済みアップデーターを登録しています…",
    staging: "stable チャンネルを準備しています…",
    starting: "検証済みリリースの準備ができました。ゲームを開始します…",
    failed: "ゲームは起動しませんでした。ゲームコードは読み込まれていません。",
    recovery:
      "ページを再読み込みしてください。それでも失敗する場合は、しばらくしてからもう一度開いてください。",
    retry: "もう一度試す",
    storageBlocked: (host) =>
      `ブラウザがこのゲームの Cookie／サイトデータをブロックしているため、セキュアアップデーターをインストールできません。プライバシー設定で ${host} の Cookie を許可して、再読み込みしてください。`,
  },
};

/**
 * The order of the list is the player's preference, so the first tag with texts wins. For "de",
 * "PT-br", "en" the lookups use "de", "pt" and "en"; the first finds nothing and the second
 * decides. An empty list gives English.
 */
export function resolveTranslation(languages: readonly string[]): BootstrapTranslation {
  return languages.map((tag) => TRANSLATIONS[tag.slice(0, 2).toLowerCase()]).find(Boolean) ?? en;
}
