import { version as appVersion } from '../../package.json';

const origin = globalThis.location?.origin ?? 'http://localhost';
const backend = (name: string) => `${origin}/backends/${name}`;

/** What serves where a build has no settings of its own: the local back ends. */
const local = {
  production: false,
  environment: 'qa' as 'qa' | 'prod',
  /** Shown when the device cannot tell the version of the installed app. */
  appVersion,
  api: { baseUrl: backend('api'), prefix: 'api' },
  crm: { baseUrl: backend('crm') },
  productCatalog: { baseUrl: backend('catalogue') },
  /** The token belongs to the build for a company, never into the repository: this one is made up. */
  repgen: { baseUrl: backend('repgen'), prefix: 'api', version: 'v1', token: 'local-report-generator' },
  date: { defaultFormat: 'YYYY-MM-DD' },
  datetime: { defaultFormat: 'YYYY-MM-DD HH:mm:ss' },
  synchronization: { initialDate: '2016-01-01 00:00:00' },
  auth: { baseUrl: backend('auth') },
  cm: { baseUrl: backend('cases'), prefix: 'cmapi' },
  sls: { baseUrl: backend('lists'), prefix: 'api', version: 'v1' },
  apploggw: { baseUrl: backend('log'), enabled: true },
  gpsConfig: { distanceCheck: false },
  /** Takes the address of an office file as `src` and shows it. */
  officeViewer: { url: `${backend('office')}/op/view.aspx` },
  /** The script of the map service, which takes the key as `ak`. */
  map: { url: `${backend('map')}/api?v=3.0`, key: 'local' },
  /** The squares of a street map, by zoom and place. */
  streetMap: { tiles: `${backend('map')}/tiles/{z}/{x}/{y}.png` },
  /** Shows places on a map, each at an address of its own. */
  placePages: { baseUrl: backend('map') },
  richTextEditor: {
    config: {
      height: 350,
      toolbarAdaptive: false,
      buttons: 'undo,redo,|,paragraph,|,bold,italic,underline,strikethrough,|,left,center,right,justify,|,ul,|,eraser',
      // By default these two are fetched from a public host.
      sourceEditor: 'area',
      beautifyHTML: false,
      hidePoweredByJodit: true,
    },
  },
  deco: { baseUrl: backend('distribution') },
};

/** The settings of a company's build stand in the page. */
function given(): object {
  const text = globalThis.document?.getElementById('settings')?.textContent;
  return text ? (JSON.parse(text) as object) : {};
}

function merged<Settings extends object>(settings: Settings, others: object): Settings {
  const entries = Object.entries(settings).map(([key, value]) => {
    const other: unknown = Reflect.get(others, key) ?? value;
    return [key, isGroup(value) && isGroup(other) ? merged(value, other) : other];
  });
  return Object.fromEntries(entries) as Settings;
}

const isGroup = (value: unknown): value is object => typeof value === 'object' && value !== null;

/** What a build fixes: addresses of the back ends, formats and switches. Nothing writes it. */
export const environment = merged(local, given());
