/*
 * Holds the raw material from which the seed makes believable data for six countries: places,
 * names, businesses and number formats. The records contain patterns and prefixes, which the code
 * that makes the rows has to fill in. Each region is one shared object, used by the people and
 * compared by identity in the sales seeding, so it should be imported and not cloned. The sales
 * regions tie these records to the ids in the standard lists.
 */
import { AccountSalesRegion } from '../../src/database/entities/accounts/account';
import { Country } from '../../src/database/entities/system/standard-list-item';
import { REGIONS } from './project-lists';

/** City, first part of the postal code, latitude, longitude. */
export type City = readonly [string, string, number, number];

/** What names, addresses and numbers of one country are made of. */
export interface Region {
  /**
   * Also the country_id of the market's pricing rules.
   */
  country: number;
  /**
   * Not unique to a region: the Netherlands and Belgium share 820001. The sales seeding compares
   * it with an account's currency to find the sellers of a market.
   */
  currency: number;
  language: number;
  /**
   * A zone name from the IANA database. The sales seeding passes it on when it makes a market's
   * rows, so that days and times follow the local clock.
   */
  timeZone: string;
  /** Regions of sales, which the accounts share. */
  sales: readonly number[];
  /**
   * One value for the whole region, whichever city is drawn.
   */
  province: string;
  /**
   * The postal part belongs to its city, and the region's pattern completes it, so the two have to
   * be changed together.
   */
  cities: readonly City[];
  streets: readonly string[];
  firstNames: readonly string[];
  /**
   * Used for persons and also for businesses, where the name takes the place of the "?".
   */
  lastNames: readonly string[];
  /** "?" stands for a last name, "#" for a city. */
  businesses: readonly string[];
  /** Second line of a name. */
  branch: string;
  /**
   * Only the start of a number, with country and area code; the same area code serves all cities
   * of the region.
   */
  phone: string;
  /**
   * Only the country's prefix; the digits are not part of the region.
   */
  vat: string;
  /** What follows the city's part: "?" is a digit, "$" a capital letter. */
  postalcode: string;
  /** In full names. */
  familyNameFirst?: boolean;
}

/**
 * The postal pattern has a space and two letters after the digits: Utrecht's "35" can become "3512
 * AB".
 */
export const NETHERLANDS: Region = {
  country: Country.NETHERLANDS,
  currency: 820001,
  language: 250001,
  timeZone: 'Europe/Amsterdam',
  sales: [REGIONS.RANDSTAD],
  province: 'Nederland',
  cities: [
    ['Utrecht', '35', 52.09, 5.12],
    ['Breda', '48', 51.59, 4.78],
    ['Rotterdam', '30', 51.92, 4.48],
    ['Amsterdam', '10', 52.37, 4.9],
    ['Eindhoven', '56', 51.44, 5.48],
    ['Zwolle', '80', 52.51, 6.09],
    ['Groningen', '97', 53.22, 6.57],
    ['Haarlem', '20', 52.38, 4.64],
    ['Den Haag', '25', 52.08, 4.31],
    ['Nijmegen', '65', 51.84, 5.86],
  ],
  streets: [
    'Kanaalstraat',
    'Stationsweg',
    'Industrieweg',
    'Molenlaan',
    'Havenkade',
    'Lindenlaan',
    'Marktplein',
    'Dorpsstraat',
  ],
  firstNames: ['Joost', 'Mila', 'Bram', 'Femke', 'Sander', 'Noor', 'Ruben', 'Lotte', 'Thijs', 'Anouk', 'Koen', 'Sanne'],
  lastNames: [
    'Jansen',
    'de Wit',
    'Aarts',
    'van Dam',
    'Bakker',
    'Visser',
    'Smit',
    'Mulder',
    'de Groot',
    'Bos',
    'Vos',
    'Peters',
    'Hendriks',
    'van Leeuwen',
    'Dekker',
    'Brouwer',
    'Postma',
    'Kok',
    'Verhoeven',
    'Schouten',
  ],
  businesses: [
    'Schildersbedrijf ?',
    'Verfhandel ?',
    '? Schilderwerken',
    'Bouwgroep ?',
    'Kleurhuis #',
    'Verf & Wand #',
    '? Onderhoud',
    'Decorette #',
    '? en Zonen Schilders',
    'Woonwinkel ?',
  ],
  branch: 'Filiaal',
  phone: '+31 30',
  vat: 'NL',
  postalcode: '?? $$',
};

/**
 * Shares currency and language with the Netherlands but has a time zone and sales region of its
 * own. Postal codes are four digits without letters: Gent's "90" can become "9041".
 */
export const BELGIUM: Region = {
  country: Country.BELGIUM,
  currency: 820001,
  language: 250001,
  timeZone: 'Europe/Brussels',
  sales: [REGIONS.FLANDERS],
  province: 'Vlaanderen',
  cities: [
    ['Gent', '90', 51.05, 3.72],
    ['Antwerpen', '20', 51.22, 4.4],
    ['Brugge', '80', 51.21, 3.22],
    ['Leuven', '30', 50.88, 4.7],
    ['Hasselt', '35', 50.93, 5.34],
    ['Luik', '40', 50.63, 5.57],
  ],
  streets: ['Veldstraat', 'Steenweg', 'Kerkstraat', 'Rue du Moulin', 'Nijverheidslaan', 'Grote Markt'],
  firstNames: ['Wout', 'Elise', 'Lars', 'Amélie', 'Jules', 'Camille', 'Stijn', 'Hanne'],
  lastNames: ['Peeters', 'Janssens', 'Maes', 'Willems', 'Claes', 'Dubois', 'Lambert', 'Wouters', 'De Smet', 'Lemaire'],
  businesses: [
    'Atelier ? & Co',
    'Maison ?',
    'Verfcenter #',
    'Schilderwerken ?',
    'Peintures ?',
    'Bouwmaterialen ?',
    'Kleur & Wonen #',
  ],
  branch: 'Filiaal',
  phone: '+32 9',
  vat: 'BE',
  postalcode: '??',
};

/**
 * The city parts are letters of one or two characters, and the pattern adds the rest: "LS" can
 * become "LS4 7AB", and "S" can become "S4 7AB".
 */
export const UNITED_KINGDOM: Region = {
  country: Country.UNITED_KINGDOM,
  currency: 820002,
  language: 250002,
  timeZone: 'Europe/London',
  sales: [REGIONS.NORTH_ENGLAND],
  province: 'England',
  cities: [
    ['Leeds', 'LS', 53.8, -1.55],
    ['York', 'YO', 53.96, -1.08],
    ['Sheffield', 'S', 53.38, -1.47],
    ['Manchester', 'M', 53.48, -2.24],
    ['Newcastle', 'NE', 54.98, -1.61],
  ],
  streets: ['Mill Lane', 'Station Road', 'High Street', 'Foundry Way', 'Canal Street', 'Victoria Road'],
  firstNames: ['Harriet', 'Callum', 'Imogen', 'Lewis', 'Freya', 'Ewan', 'Poppy', 'George'],
  lastNames: [
    'Harrison',
    'Walker',
    'Bennett',
    'Fletcher',
    'Marsden',
    'Ibbotson',
    'Shaw',
    'Thackray',
    'Hughes',
    'Patel',
  ],
  businesses: [
    'Colour House #',
    '? & Sons Decorators',
    '? Paint Supplies',
    'Paint Point #',
    '? Building Services',
    '# Trade Paints',
  ],
  branch: 'Trade counter',
  phone: '+44 113',
  vat: 'GB',
  postalcode: '? ?$$',
};

/**
 * The only region with the family name first, so a full name reads "Nagy Eszter" and not "Eszter
 * Nagy". Names and streets are full of accented letters such as ő and ű, which makes them useful
 * for checking search and sorting.
 */
export const HUNGARY: Region = {
  country: Country.HUNGARY,
  currency: 820003,
  language: 250005,
  timeZone: 'Europe/Budapest',
  sales: [REGIONS.HUNGARY],
  province: 'Magyarország',
  cities: [
    ['Győr', '90', 47.69, 17.63],
    ['Budapest', '11', 47.5, 19.04],
    ['Szeged', '67', 46.25, 20.15],
    ['Pécs', '76', 46.07, 18.23],
    ['Debrecen', '40', 47.53, 21.64],
    ['Székesfehérvár', '80', 47.19, 18.41],
    ['Sopron', '94', 47.68, 16.58],
  ],
  streets: ['Kossuth Lajos utca', 'Petőfi utca', 'Fő tér', 'Ipar utca', 'Rákóczi út', 'Széchenyi utca', 'Malom köz'],
  firstNames: ['Zsófia', 'Balázs', 'Eszter', 'Gergő', 'Ágnes', 'Márton', 'Dóra', 'Ödön', 'Tünde', 'Lőrinc'],
  lastNames: [
    'Nagy',
    'Kovács',
    'Tóth',
    'Szabó',
    'Horváth',
    'Kiss',
    'Molnár',
    'Németh',
    'Farkas',
    'Gőz',
    'Füleki',
    'Szűcs',
  ],
  businesses: [
    '? Festékbolt',
    '? Festék Kft.',
    'Festékcentrum #',
    '? és Társa Bt.',
    'Színvarázs #',
    '? Barkács',
    'Építőanyag #',
  ],
  branch: 'Telephely',
  phone: '+36 96',
  vat: 'HU',
  postalcode: '??',
  familyNameFirst: true,
};

/**
 * The country is given as a number here, while the other regions take it from Country. The postal
 * pattern begins with the hyphen: "30" can become "30-215".
 */
export const POLAND: Region = {
  country: 172,
  currency: 820004,
  language: 250006,
  timeZone: 'Europe/Warsaw',
  sales: [REGIONS.POLAND],
  province: 'Polska',
  cities: [
    ['Kraków', '30', 50.06, 19.94],
    ['Gdańsk', '80', 54.35, 18.65],
    ['Łódź', '90', 51.76, 19.46],
    ['Wrocław', '50', 51.11, 17.04],
    ['Poznań', '60', 52.41, 16.93],
  ],
  streets: ['ul. Kwiatowa', 'ul. Długa', 'ul. Przemysłowa', 'al. Jana Pawła II', 'ul. Młyńska', 'ul. Świętojańska'],
  firstNames: ['Agnieszka', 'Paweł', 'Małgorzata', 'Łukasz', 'Żaneta', 'Wojciech', 'Katarzyna', 'Michał'],
  lastNames: ['Nowak', 'Wiśniewski', 'Wójcik', 'Kowalczyk', 'Zając', 'Król', 'Wróbel', 'Dąbek', 'Jabłoński', 'Śliwa'],
  businesses: ['Farby ?', 'Hurtownia Farb #', 'Malarnia ?', '? Sp. z o.o.', 'Kolory Świata #', 'Dom i Farba ?'],
  branch: 'Oddział',
  phone: '+48 12',
  vat: 'PL',
  postalcode: '-???',
};

/**
 * Its sales regions are all those of AccountSalesRegion. A numeric enum also lists its member
 * names among its values at run time, so the filter keeps the numbers and drops the names. Three
 * digits of the postal code come from the city and three from the pattern: "411" can become
 * "411038". The language is the same as for the United Kingdom.
 */
export const INDIA: Region = {
  country: Country.INDIA,
  currency: 820006,
  language: 250002,
  timeZone: 'Asia/Kolkata',
  sales: Object.values(AccountSalesRegion).filter((value) => typeof value === 'number'),
  province: 'Maharashtra',
  cities: [
    ['Pune', '411', 18.52, 73.86],
    ['Mumbai', '400', 19.08, 72.88],
    ['Nagpur', '440', 21.15, 79.09],
    ['Nashik', '422', 20, 73.79],
    ['Panaji', '403', 15.49, 73.83],
  ],
  streets: ['Station Road', 'M.G. Road', 'Market Yard Road', 'Temple Lane', 'Industrial Estate', 'Gandhi Chowk'],
  firstNames: ['Aarav', 'Diya', 'Rohan', 'Meera', 'Kabir', 'Ishita', 'Vikram', 'Neha'],
  lastNames: ['Kulkarni', 'Patil', 'Joshi', 'Naik', 'Shinde', 'Deshpande', 'Gaikwad', 'Rane', 'Kamat', 'Pawar'],
  businesses: ['? Paints', '? Hardware Stores', 'Colour World #', '? Traders', 'Paint Bazaar #', '? & Brothers'],
  branch: 'Branch',
  phone: '+91 20',
  vat: 'IN',
  postalcode: '???',
};
