import type { PetFields } from "./pet-fields";
import type { EvolutionRequirement, EvolutionRoute, ExternalRouteType } from "./rosters";

/** "natural": when its time has come; "kinvex": by fusion with a partner. */
export type RouteKind = "natural" | "kinvex" | ExternalRouteType;

/** One way along a stored route; a route may offer several. */
export interface RoutePath extends EvolutionRoute {
  requirements: EvolutionRequirement;
  routeKind: RouteKind;
  /** The route's place among the species' `nextEvolutions`. */
  sourceRouteIndex: number;
}

/** One requirement as the evolution chart shows it. */
export interface RequirementCheck {
  label: string;
  met: boolean;
  /** Unmet, it rules its route out. */
  blocking?: boolean;
  currentValue?: number;
  targetValue?: number;
  targetMax?: number;
  /** 0 to 1. */
  progress?: number;
  /** The probability with which a chance check passes. */
  influence?: number;
  /** The alternatives of which one is enough. */
  options?: RequirementOption[];
}

export interface RequirementOption {
  label: string;
  met: boolean;
  checks: RequirementCheck[];
}

/** One way on from the creature's species, as the evolution chart lists it. */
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

/** What requirements are measured on: the fields of a creature, of which a stored record may lack some. */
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
