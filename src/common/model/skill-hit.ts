/** Feedback of one hit: frame counts, the shake in stage pixels, the lean in degrees. */
export interface HitImpact {
  flash: number;
  shake: number;
  recoil: number;
  stop: number;
  shakePower: number;
  recoilAngle: number;
}

/** What a game gets of a hit. */
export interface SkillHit {
  name: string;
  frame: number;
  damage: number;
  impact?: HitImpact;
}
