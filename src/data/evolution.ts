import type { PetFields } from "./pet-fields";
import type { EvolutionRequirement, EvolutionRoute, ExternalRouteType } from "./rosters";

/** "natural": on a timer; "kinvex": by fusion with a partner. */
export type RouteKind = "natural" | "kinvex" | ExternalRouteType;

/** One alternative of a stored route; a route may have several. */
export interface RoutePath extends EvolutionRoute {
  requirements: EvolutionRequirement;
  routeKind: RouteKind;
  /** The route's index in the species' `nextEvolutions`. */
  sourceRouteIndex: number;
}

/** One requirement as the evolution chart shows it. */
export interface RequirementCheck {
  label: string;
  met: boolean;
  /** If unmet, this check rules out the route. */
  blocking?: boolean;
  currentValue?: number;
  targetValue?: number;
  targetMax?: number;
  /** 0 to 1. */
  progress?: number;
  /** The probability with which a chance check passes. */
  influence?: number;
  /** Alternatives, any one of which is enough. */
  options?: RequirementOption[];
}

export interface RequirementOption {
  label: string;
  met: boolean;
  checks: RequirementCheck[];
}

/** One possible evolution, as listed in the evolution chart. */
export interface EvolutionBranch {
  /** In upper case. */
  name: string;
  asset: string | null;
  met: boolean;
  locked: boolean;
  fallback: boolean;
  routeKind: RouteKind;
  sourceRouteIndex: number;
  reqs: RequirementCheck[];
  range: [number, number];
}

export interface FusionPartner {
  name?: string;
  ombrixName?: string;
  stage?: number;
  attribute?: string | null;
}

/** The pet fields that requirements are checked against; a saved record may lack some. */
export interface RequirementState extends Partial<PetFields> {
  kinvexPartner?: FusionPartner | null;
  backupOmbrix?: FusionPartner | null;
  clearedAreas?: (string | number)[];
  alienStoryUnlocks?: string[];
  albumUnlocks?: string[];
  eggRoute?: string | null;
  condition?: number;
  condition_hearts?: number;
  _quacAreaFEvolutionAuthorizedTarget?: string | null;
  _quacAreaFUnlockedTargets?: string[];
}
