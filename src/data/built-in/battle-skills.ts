import skills from "../generated/battle-skills";

/** The packed skill catalogue, for the server. The page fetches the same data as a file. */
export const battleSkillCatalogue: unknown = skills;
