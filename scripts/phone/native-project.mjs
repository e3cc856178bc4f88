import { appendFileSync, copyFileSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { COLOUR, drawImages } from './images.mjs';

/** What the services of the device ask the user for, and why. */
const REASONS = {
  NSCameraUsageDescription: 'To take photos of stores, buildings and visits.',
  NSPhotoLibraryUsageDescription: 'To add photos to surveys, visits and paint specifications.',
  NSPhotoLibraryAddUsageDescription: 'To keep the photos that you take here among your own.',
  NSLocationWhenInUseUsageDescription: 'To show stores near you, and where a visit took place.',
  // Nobody is asked for this one, but the store refuses an app that could ask and gives no reason.
  NSLocationAlwaysAndWhenInUseUsageDescription: 'To show stores near you, and where a visit took place.',
};

const PERMISSIONS = [
  ['ACCESS_COARSE_LOCATION'],
  ['ACCESS_FINE_LOCATION'],
  ['ACCESS_NETWORK_STATE'],
  ['CAMERA'],
  ['READ_EXTERNAL_STORAGE', 32],
  ['WRITE_EXTERNAL_STORAGE', 29],
];

/** Everything that a phone keeps of an app, by the words of Android. */
const KEPT = ['root', 'file', 'database', 'sharedpref', 'external'];
const KEPT_BEFORE_UNLOCKING = ['root', 'file', 'database', 'sharedpref'].map((domain) => `device_${domain}`);
const RULES = 'data_extraction_rules';
const exclusions = [...KEPT, ...KEPT_BEFORE_UNLOCKING]
  .map((domain) => `        <exclude domain="${domain}" path="." />\n`)
  .join('');
const extractionRules = `<?xml version="1.0" encoding="utf-8"?>
<data-extraction-rules>
    <cloud-backup>
${exclusions}    </cloud-backup>
    <device-transfer>
${exclusions}    </device-transfer>
</data-extraction-rules>
`;

const MAIN_FRAME = join(import.meta.dirname, 'MainFrameController.swift');
/** Why the app uses some of the system's services. The store refuses it without. */
const PRIVACY = 'PrivacyInfo.xcprivacy';
/** By these the project names the file, and its place in the app. */
const [FILE_ID, RESOURCE_ID] = ['F1E1D0000000000000000001', 'F1E1D0000000000000000002'];

/** Gives a fresh native project the app's version, permissions and pictures. */
export async function nativeProject(system, folder, { appVersion }) {
  const change = (file, changes) => changeFile(join(folder, system, file), changes);
  if (system === 'android') {
    change('app/build.gradle', [
      ['versionName "1.0"', `versionName "${appVersion}"`],
      ['versionCode 1', `versionCode ${buildNumber(appVersion)}`],
    ]);
    change('app/src/main/AndroidManifest.xml', [
      // A copy elsewhere would hold the login and the records. Without the rules a new phone still gets one.
      [
        'android:allowBackup="true"',
        `android:allowBackup="false"\n        android:dataExtractionRules="@xml/${RULES}"`,
      ],
      ['android:launchMode=', 'android:windowSoftInputMode="adjustResize"\n            android:launchMode='],
      ['</manifest>', `${PERMISSIONS.map(permission).join('')}${HANDED_OVER}</manifest>`],
    ]);
    writeFileSync(join(folder, system, `app/src/main/res/xml/${RULES}.xml`), extractionRules);
    change('app/src/main/res/values/ic_launcher_background.xml', [['#FFFFFF', COLOUR]]);
  } else {
    const reasons = Object.entries(REASONS).map(([key, text]) => `\t<key>${key}</key>\n\t<string>${text}</string>\n`);
    const schemes =
      '\t<key>LSApplicationQueriesSchemes</key>\n\t<array><string>maps</string><string>tel</string></array>\n';
    change('App/App/Info.plist', [['</dict>\n</plist>', `${reasons.join('')}${schemes}</dict>\n</plist>`]]);
    change('App/App/SceneDelegate.swift', [['CAPBridgeViewController()', 'MainFrameController()']]);
    appendFileSync(join(folder, system, 'App/App/SceneDelegate.swift'), `\n${readFileSync(MAIN_FRAME, 'utf8')}`);
    change('App/App/Base.lproj/Main.storyboard', [
      [
        'customClass="CAPBridgeViewController" customModule="Capacitor"',
        'customClass="MainFrameController" customModule="App" customModuleProvider="target"',
      ],
    ]);
    copyFileSync(join(import.meta.dirname, PRIVACY), join(folder, system, 'App/App', PRIVACY));
    change('App/App.xcodeproj/project.pbxproj', [
      // Before this version the app cannot start.
      ['IPHONEOS_DEPLOYMENT_TARGET = 15.0', 'IPHONEOS_DEPLOYMENT_TARGET = 16.4'],
      [
        '/* End PBXBuildFile section */',
        `\t\t${RESOURCE_ID} = {isa = PBXBuildFile; fileRef = ${FILE_ID}; };\n/* End PBXBuildFile section */`,
      ],
      [
        '/* End PBXFileReference section */',
        `\t\t${FILE_ID} = {isa = PBXFileReference; lastKnownFileType = text.xml; path = ${PRIVACY}; sourceTree = "<group>"; };\n/* End PBXFileReference section */`,
      ],
      ['/* config.xml */,', `/* config.xml */,\n\t\t\t\t${FILE_ID},`],
      ['/* config.xml in Resources */,', `/* config.xml in Resources */,\n\t\t\t\t${RESOURCE_ID},`],
      // Only digits and points may stand here: the app takes the rest from its settings.
      ['MARKETING_VERSION = 1.0', `MARKETING_VERSION = ${digits(appVersion)}`],
      ['CURRENT_PROJECT_VERSION = 1', `CURRENT_PROJECT_VERSION = ${buildNumber(appVersion)}`],
    ]);
  }
  await drawImages(join(folder, system));
}

const permission = ([name, until]) =>
  `    <uses-permission android:name="android.permission.${name}"${until ? ` android:maxSdkVersion="${until}"` : ''} />\n`;

/** The apps that this one hands numbers, places and mails to. */
const HANDED_OVER = `    <queries>
${['geo', 'tel', 'mailto', 'https']
  .map(
    (scheme) =>
      `        <intent><action android:name="android.intent.action.VIEW" /><data android:scheme="${scheme}" /></intent>\n`,
  )
  .join('')}    </queries>
`;

const digits = (version) => version.replace(/[^\d.]/g, '');

/** Grows with the version, as the stores want it: 4.2.0 is 40200. */
const buildNumber = (version) => {
  const [major, minor = 0, patch = 0] = digits(version).split('.').map(Number);
  return (major * 100 + minor) * 100 + patch;
};

function changeFile(file, changes) {
  let text = readFileSync(file, 'utf8');
  for (const [from, to] of changes) {
    if (!text.includes(from)) throw new Error(`${file} has no "${from}"`);
    text = text.replaceAll(from, () => to);
  }
  writeFileSync(file, text);
}
