import {
  ICE_MODES,
  TEST_CODECS,
  type ConnectionTestReport,
  type ConnectionTestResults,
  type IceMode,
  type TestCodec,
} from '../../../protocol/connectionTest.ts';
import type { ConnectionTestState } from './connectionTestSlice.ts';

const eachCall = <Entry>(entry: (mode: IceMode, codec: TestCodec) => Entry): Entry[] =>
  ICE_MODES.flatMap((mode) => TEST_CODECS.map((codec) => entry(mode, codec)));

const lowerCase = <Text extends string>(text: Text) => text.toLowerCase() as Lowercase<Text>;

/** What a full run has found out. */
export function connectionTestReport({ Cam, Mic, Net, Up, Rtc }: ConnectionTestState): ConnectionTestReport {
  const testroom = eachCall((mode, codec) => ({
    [`${mode}${codec}`]: Rtc[`checkTestroom${mode}${codec}`],
  })) as ConnectionTestResults['testroom'];
  const testroomIce = eachCall((mode, codec) => ({
    [`Ice${mode}${codec}`]: Rtc[`${lowerCase(codec)}${mode}Ice`],
  })) as ConnectionTestResults['testroomIce'];
  return {
    result: {
      mail: [
        { camResult: Cam.camResult },
        { micResult: Mic.micResult },
        { audioOutput: Mic.audioOutput },
        { checkHTTPS: Net.checkHTTPS },
        { checkWSS: Net.noxaServerWSS },
        { checkUpdate: Up.upStatus },
        { turnOn: Net.turnOn },
        { stunOn: Net.stunOn },
        { conInfo: Net.connectionInfos },
        { testroom },
        { testroomIce },
      ],
    },
  };
}
