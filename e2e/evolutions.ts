import type { Player } from "./player";

const FAR_FUTURE = "2999-01-01T00:00:00.000Z";

/**
 * The test server lets a pet evolve after a few seconds, which would interrupt a slow test at a random step.
 * This postpones every evolution in the server's responses until the test asks for it. Eggs hatch as usual.
 */
export async function holdEvolutions(player: Player) {
  const released = new Set<string>();

  /** Rewrites a JSON response body. Call it from any other route that fulfills a pet request. */
  function postpone(body: string): string {
    return JSON.stringify(JSON.parse(body), (_, value) => {
      if (!value?.evolutionReadyAt) return value;
      const mayEvolve = value.speciesName.endsWith(" Egg") || released.has(value.speciesName);
      return mayEvolve ? value : { ...value, evolutionReadyAt: FAR_FUTURE };
    });
  }

  await player.page.route(
    (url) => url.pathname.startsWith("/api/"),
    async (route) => {
      const response = await route.fetch();
      const body = await response.text();
      await route.fulfill({ response, body: body.includes("evolutionReadyAt") ? postpone(body) : body });
    },
  );

  return {
    postpone,
    /** Allows one evolution and waits until it has finished. */
    async evolveTo(stage: string): Promise<void> {
      released.add(await player.read("petName"));
      // The page only knows the postponed time until it loads the pet again.
      await player.page.reload();
      await player.waitForState({ stage, isEvolving: "false", screen: "GAME" }, 60_000);
    },
  };
}
