// Rows are "name, latitude, longitude[, postcode district]", with the better-known places of a list first.

export const LONDON_DISTRICTS = `
  Mile End, 51.5236, -0.0330, E3; Stepney, 51.5175, -0.0450, E1; Whitechapel, 51.5165, -0.0660, E1
  Limehouse, 51.5125, -0.0360, E14; Bow, 51.5295, -0.0200, E3; Poplar, 51.5110, -0.0150, E14
  Bethnal Green, 51.5275, -0.0560, E2; Canary Wharf, 51.5040, -0.0195, E14; Wapping, 51.5045, -0.0590, E1W
  Shadwell, 51.5110, -0.0555, E1; Isle of Dogs, 51.4935, -0.0150, E14; Bromley-by-Bow, 51.5230, -0.0120, E3
  Shoreditch, 51.5255, -0.0785, EC2A; Hackney, 51.5455, -0.0555, E8; Hackney Wick, 51.5435, -0.0250, E9
  Dalston, 51.5465, -0.0750, E8; Clapton, 51.5600, -0.0560, E5; Stoke Newington, 51.5620, -0.0780, N16
  Stratford, 51.5415, -0.0020, E15; Canning Town, 51.5160, 0.0120, E16; Leyton, 51.5620, -0.0100, E10
  Leytonstone, 51.5685, 0.0100, E11; Walthamstow, 51.5850, -0.0200, E17; Forest Gate, 51.5495, 0.0250, E7
  East Ham, 51.5330, 0.0540, E6; Ilford, 51.5590, 0.0740, IG1; Barking, 51.5380, 0.0800, IG11
  Romford, 51.5770, 0.1810, RM1; Chingford, 51.6280, 0.0000, E4; City of London, 51.5150, -0.0920, EC2V
  Clerkenwell, 51.5240, -0.1050, EC1R; Islington, 51.5380, -0.1030, N1; Highbury, 51.5520, -0.0970, N5
  Finsbury Park, 51.5650, -0.1060, N4; Tottenham, 51.5950, -0.0700, N17; Enfield, 51.6520, -0.0810, EN1
  Camden Town, 51.5390, -0.1425, NW1; Hampstead, 51.5560, -0.1780, NW3; Finchley, 51.6000, -0.1900, N3
  Kilburn, 51.5430, -0.1980, NW6; Wembley, 51.5530, -0.2970, HA9; Harrow, 51.5810, -0.3370, HA1
  Westminster, 51.4995, -0.1330, SW1; Soho, 51.5135, -0.1340, W1D; Paddington, 51.5160, -0.1760, W2
  Notting Hill, 51.5120, -0.2030, W11; Kensington, 51.5005, -0.1930, W8; Chelsea, 51.4875, -0.1690, SW3
  Fulham, 51.4770, -0.2000, SW6; Hammersmith, 51.4930, -0.2240, W6; Ealing, 51.5130, -0.3050, W5
  Hounslow, 51.4680, -0.3620, TW3; Richmond, 51.4610, -0.3040, TW9; Kingston, 51.4110, -0.3010, KT1
  Putney, 51.4610, -0.2170, SW15; Wimbledon, 51.4220, -0.2080, SW19; Battersea, 51.4720, -0.1620, SW11
  Clapham, 51.4620, -0.1380, SW4; Brixton, 51.4620, -0.1150, SW9; Streatham, 51.4280, -0.1310, SW16
  Southwark, 51.5020, -0.0950, SE1; Bermondsey, 51.4970, -0.0680, SE16; Rotherhithe, 51.5000, -0.0450, SE16
  Camberwell, 51.4740, -0.0920, SE5; Peckham, 51.4720, -0.0680, SE15; Dulwich, 51.4460, -0.0850, SE21
  Deptford, 51.4790, -0.0260, SE8; Greenwich, 51.4800, -0.0080, SE10; Lewisham, 51.4620, -0.0110, SE13
  Woolwich, 51.4900, 0.0660, SE18; Eltham, 51.4510, 0.0530, SE9; Bromley, 51.4050, 0.0150, BR1
  Croydon, 51.3730, -0.0990, CR0`

/** By ISO country code. */
export const TOWNS: Record<string, string> = {
  GB: `London, 51.507, -0.128, WC2; Birmingham, 52.480, -1.903, B1; Manchester, 53.479, -2.245, M1
    Glasgow, 55.861, -4.250, G1; Leeds, 53.799, -1.549, LS1; Liverpool, 53.407, -2.988, L1
    Edinburgh, 55.953, -3.189, EH1; Bristol, 51.454, -2.593, BS1; Sheffield, 53.381, -1.470, S1
    Cardiff, 51.482, -3.179, CF10; Belfast, 54.597, -5.930, BT1; Newcastle upon Tyne, 54.974, -1.613, NE1
    Nottingham, 52.953, -1.150, NG1; Leicester, 52.636, -1.133, LE1; Southampton, 50.904, -1.404, SO14
    Brighton, 50.823, -0.138, BN1; Oxford, 51.752, -1.258, OX1; Cambridge, 52.205, 0.122, CB2
    York, 53.959, -1.082, YO1; Bath, 51.381, -2.360, BA1; Reading, 51.456, -0.971, RG1
    Coventry, 52.408, -1.510, CV1; Hull, 53.744, -0.339, HU1; Plymouth, 50.371, -4.142, PL1
    Exeter, 50.724, -3.530, EX1; Norwich, 52.629, 1.293, NR1; Ipswich, 52.057, 1.153, IP1
    Portsmouth, 50.799, -1.091, PO1; Bournemouth, 50.720, -1.880, BH1; Milton Keynes, 52.041, -0.759, MK9
    Stoke-on-Trent, 53.003, -2.180, ST4; Derby, 52.922, -1.476, DE1; Preston, 53.759, -2.699, PR1
    Swansea, 51.620, -3.944, SA1; Aberdeen, 57.148, -2.095, AB10; Dundee, 56.461, -2.970, DD1
    Inverness, 57.478, -4.225, IV1; Carlisle, 54.893, -2.933, CA1; Middlesbrough, 54.576, -1.235, TS1
    Lincoln, 53.230, -0.540, LN1; Peterborough, 52.573, -0.243, PE1; Luton, 51.879, -0.417, LU1
    Watford, 51.656, -0.396, WD17; Chelmsford, 51.735, 0.473, CM1; Canterbury, 51.279, 1.080, CT1
    Guildford, 51.236, -0.572, GU1; Gloucester, 51.865, -2.245, GL1; Chester, 53.191, -2.891, CH1
    Truro, 50.263, -5.051, TR1; Aberystwyth, 52.415, -4.083, SY23; Derry, 54.997, -7.321, BT48`,
  IE: 'Dublin, 53.35, -6.26; Cork, 51.90, -8.47; Galway, 53.27, -9.05',
  FR: 'Paris, 48.86, 2.35; Lyon, 45.76, 4.84; Marseille, 43.30, 5.37; Bordeaux, 44.84, -0.58; Lille, 50.63, 3.06',
  DE: `Berlin, 52.52, 13.40; Hamburg, 53.55, 9.99; Munich, 48.14, 11.58; Cologne, 50.94, 6.96
    Frankfurt, 50.11, 8.68; Stuttgart, 48.78, 9.18; Leipzig, 51.34, 12.37`,
  ES: 'Madrid, 40.42, -3.70; Barcelona, 41.39, 2.17; Valencia, 39.47, -0.38; Seville, 37.39, -5.99',
  IT: 'Rome, 41.90, 12.50; Milan, 45.46, 9.19; Naples, 40.85, 14.27',
  PT: 'Lisbon, 38.72, -9.14; Porto, 41.15, -8.61',
  NL: 'Amsterdam, 52.37, 4.90; Rotterdam, 51.92, 4.48',
  BE: 'Brussels, 50.85, 4.35',
  CH: 'Zürich, 47.38, 8.54; Geneva, 46.20, 6.14',
  AT: 'Vienna, 48.21, 16.37',
  DK: 'Copenhagen, 55.68, 12.57',
  SE: 'Stockholm, 59.33, 18.07; Gothenburg, 57.71, 11.97',
  NO: 'Oslo, 59.91, 10.75',
  FI: 'Helsinki, 60.17, 24.94',
  PL: 'Warsaw, 52.23, 21.01; Kraków, 50.06, 19.94',
  CZ: 'Prague, 50.08, 14.44',
  HU: 'Budapest, 47.50, 19.04',
  RO: 'Bucharest, 44.43, 26.10',
  GR: 'Athens, 37.98, 23.73',
  UA: 'Kyiv, 50.45, 30.52',
  RU: 'Moscow, 55.76, 37.62; Saint Petersburg, 59.93, 30.34',
  TR: 'Istanbul, 41.01, 28.98; Ankara, 39.93, 32.86',
  US: `New York, 40.71, -74.01; Los Angeles, 34.05, -118.24; Chicago, 41.88, -87.63; Houston, 29.76, -95.37
    San Francisco, 37.77, -122.42; San Jose, 37.34, -121.89; Seattle, 47.61, -122.33; Boston, 42.36, -71.06
    Washington, 38.91, -77.04; Philadelphia, 39.95, -75.17; Miami, 25.76, -80.19; Atlanta, 33.75, -84.39
    Dallas, 32.78, -96.80; Austin, 30.27, -97.74; Denver, 39.74, -104.99; Phoenix, 33.45, -112.07
    San Diego, 32.72, -117.16; Portland, 45.52, -122.68; Minneapolis, 44.98, -93.27`,
  CA: 'Toronto, 43.65, -79.38; Montréal, 45.50, -73.57; Vancouver, 49.28, -123.12; Calgary, 51.05, -114.07',
  MX: 'Mexico City, 19.43, -99.13',
  BR: 'São Paulo, -23.55, -46.63; Rio de Janeiro, -22.91, -43.17',
  AR: 'Buenos Aires, -34.60, -58.38',
  CL: 'Santiago, -33.45, -70.67',
  CO: 'Bogotá, 4.71, -74.07',
  PE: 'Lima, -12.05, -77.04',
  EG: 'Cairo, 30.04, 31.24',
  MA: 'Casablanca, 33.57, -7.59',
  NG: 'Lagos, 6.52, 3.38',
  KE: 'Nairobi, -1.29, 36.82',
  ZA: 'Johannesburg, -26.20, 28.05; Cape Town, -33.92, 18.42',
  IL: 'Tel Aviv, 32.09, 34.78',
  AE: 'Dubai, 25.20, 55.27',
  SA: 'Riyadh, 24.71, 46.68',
  PK: 'Karachi, 24.86, 67.00',
  IN: 'Delhi, 28.61, 77.21; Mumbai, 19.08, 72.88; Bengaluru, 12.97, 77.59; Chennai, 13.08, 80.27; Kolkata, 22.57, 88.36',
  BD: 'Dhaka, 23.81, 90.41',
  TH: 'Bangkok, 13.76, 100.50',
  VN: 'Ho Chi Minh City, 10.82, 106.63; Hanoi, 21.03, 105.85',
  MY: 'Kuala Lumpur, 3.14, 101.69',
  SG: 'Singapore, 1.35, 103.82',
  ID: 'Jakarta, -6.21, 106.85',
  PH: 'Manila, 14.60, 120.98',
  HK: 'Hong Kong, 22.30, 114.17',
  CN: 'Shanghai, 31.23, 121.47; Beijing, 39.90, 116.41; Shenzhen, 22.54, 114.06',
  TW: 'Taipei, 25.03, 121.57',
  KR: 'Seoul, 37.57, 126.98',
  JP: 'Tokyo, 35.68, 139.69; Osaka, 34.69, 135.50',
  AU: 'Sydney, -33.87, 151.21; Melbourne, -37.81, 144.96; Brisbane, -27.47, 153.03; Perth, -31.95, 115.86',
  NZ: 'Auckland, -36.85, 174.76; Wellington, -41.29, 174.78',
}
