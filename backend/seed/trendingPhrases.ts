/** Phrases that fill up the trending searches where people have searched too little; the most wanted first. */
export const TRENDING_PHRASES =
  `bike, sofa, pram, desk, lamp, guitar, camera, table, chair, phone, laptop, coat,
  books, mirror, plant, dress, toys, bed, tent, headphones, shoes, scooter, teapot, boots, console, basket, violin,
  ladder, watch, clock`.split(/,\s+/)
