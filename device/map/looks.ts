/** Plain ground and the person's own position look the same on every kind of map. */
export const LOOKS = {
  ground: '#EEF2EC',
  gridLine: '#FFFFFF',
  gridStep: 32,
  circleEdge: 'rgba(0, 0, 0, 0.3)',
  ownPosition: '#1A73E8',
  ownPositionRadius: 8,
} as const
