// Where a life stands, in a few labelled facts: beside the wheel, at the head of every record, and for the AI,
// which reads the labels as keys. So each label comes up once.
import { toNumber } from '../base/numbers.ts';
import { gradeLabel } from '../base/visible-grades.ts';
import { getEffectiveIdentity } from '../life-wheel/answers.ts';
import { getRunProfile } from '../life-wheel/run/run-profile.ts';
import { state } from '../state/state.ts';

export type SummaryRow = readonly [label: string, value: string];

export function getStateSummaryRows(): SummaryRow[] {
  const { flags } = state;
  const freeActions = toNumber(flags.aiFreeInteractionCount);
  return [
    ['模式', getRunProfile().publicLabel],
    ['身份', getEffectiveIdentity() || '未定'],
    ['时间点', flags.startTime || '未定'],
    ['地点', flags.location || '未定'],
    ['性别认同', flags.genderIdentity || '未定'],
    ['术师等级', flags.sorcererGradeLabel || gradeLabel(flags.sorcererGrade)],
    ['阵营', flags.faction || '未定'],
    ['特殊', flags.isAlien ? '欧柏兰星人' : '无'],
    ...known('努力程度', flags.effortLevel),
    ...known('努力修正', flags.effortLevel && (flags.effortEffectText || '无修正')),
    ...known(
      'AI自由互动',
      freeActions > 0 && `${freeActions} 次；${flags.aiFreeLastInfluence || '已影响后续权重'}`,
    ),
    ...known('AI自由阵营倾向', !flags.factionLocked && flags.aiFreeFactionHint),
    ...known('容貌彩蛋', state.debugMode && flags.appearanceEstravoDebuff && '埃斯特相关战斗胜利权重 +20%'),
    ...known('科兰迪旁观结局', flags.corlandisSpectatorResult),
    ...known('科兰迪第三方结局', flags.corlandisThirdPartyOutcome),
    ...known('维林战局结局', flags.velinOutcome),
    ...known('维林柯特罗状态', velinKetrowStateLabel(flags.ketrowVelinState)),
    ...known('乌姆斯计划状态', ulmstradPlanStateLabel(flags.ulmstradPlanState)),
    ...known('摩沃恩复活状态', morvaneRevivalStateLabel(flags.morvaneRevivalState)),
    ...known('摩沃恩削弱阶段', flags.morvaneEntryStageLabel),
    ...known('摩沃恩削弱项', flags.morvaneNerfDetails?.join('、')),
  ];
}

/** No row for what the life does not know yet. */
function known(label: string, value: string | false | undefined): SummaryRow[] {
  return value ? [[label, value]] : [];
}

/** A state without a name of its own is shown as it is. */
function namesOfStates(names: Readonly<Record<string, string>>) {
  return (key: string | undefined): string | undefined =>
    key !== undefined && Object.hasOwn(names, key) ? names[key] : key;
}

const velinKetrowStateLabel = namesOfStates({
  unsealed: '柯特罗未被封印',
  dunvaltisSecured: '柯特罗被封印但敦瓦蒂被澜塾夺回',
  sealedCanon: '柯特罗仍被封印',
});

const ulmstradPlanStateLabel = namesOfStates({
  stopped: '乌姆斯计划中断',
  damaged: '乌姆斯计划受损',
  canon: '原著大体继续',
  fallback: '备用方案继续',
});

const morvaneRevivalStateLabel = namesOfStates({
  blocked: '摩沃恩暂时无法复活',
  nerfed: '摩沃恩复活但削弱',
  recovered: '摩沃恩恢复决战实力',
  ketrowSuppressed: '摩沃恩被柯特罗提前压制',
});
