/** They fill up the trending searches where people have searched too little; the most wanted first. */
export const TRENDING_PHRASES =
  `bike, sofa, pram, desk, lamp, guitar, camera, table, chair, phone, laptop, jacket,
  books, mirror, plant, dress, cot, drill, tent, headphones, rug, scooter, kettle, boots, console, shelf, records,
  toys, watch, clock`.split(/,\s+/)
