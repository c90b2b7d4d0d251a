// A life told without a model. Its answers are sentences already, so they are only put in their order: who it was, one
// paragraph a period, and what was said afterwards.
import type { WheelRecord } from '../../life-wheel/result-types.ts';

const PERIODS: Readonly<Record<string, string>> = {
  古代: '很久以前',
  特雷索: '特雷索那年',
  '0卷': '奥斯克维前后',
  剧情开始: '故事开始的那年',
  维林: '维林那一夜',
  霜裂巡礼: '霜裂巡礼',
  科兰迪决战: '科兰迪',
  '68年后': '六十八年后',
};

/** The nodes that say who somebody is beside his identity, which may have changed since it was drawn. */
const PORTRAIT = ['age', 'occupation', 'hobby', 'personality'];
const ABILITY = ['curseFear', 'innateTechnique', 'familyInnateTechnique', 'specialTalent', 'grade'];

export function tellLifeLocally(records: readonly WheelRecord[], identity: string): string {
  const told = records.filter(({ skipped }) => !skipped);
  const pick = (nodes: readonly string[]) => told.filter(({ nodeId = '' }) => nodes.includes(nodeId));
  const about = (stage: string) => told.filter((record) => record.stage === stage);
  const periods = Object.entries(PERIODS).map(([period, opening]) =>
    join(about(`剧情：${period}`).map(tellAnswer), `${opening}：`),
  );
  const paragraphs = [
    join([identity, ...pick(PORTRAIT).map(({ result }) => result)].map(withoutNotes)),
    join(pick(ABILITY).map(tellAbility)),
    ...periods,
    // Behind the question whether to go there.
    join(
      about('彩蛋')
        .slice(1)
        .map(({ result }) => result),
    ),
    join(
      about('结束/评价').map(({ result }) => result),
      '后来的人说：',
    ),
  ];
  return ['AI 未调用，以下为本地故事整理。', ...paragraphs.filter(Boolean)].join('\n\n');
}

function join(sentences: readonly string[], opening = ''): string {
  const said = sentences.filter(Boolean).map((sentence) => sentence.replace(/(?<![！？])$/, '。'));
  return said.length > 0 ? `${opening}${said.join('')}` : '';
}

/** What somebody did not do is not told, and where somebody else was needs his name. */
function tellAnswer({ title, result }: WheelRecord): string {
  if (result === '否' || result === '未参与') return '';
  if (result === '是') return withoutNotes(title).replace(/是否|能不能/, '');
  const [, other = ''] = /，(.+)在哪里$/.exec(title) ?? [];
  return other + result;
}

/** "自定义" leaves it to the player, so there is nothing to tell. */
const tellAbility = ({ title, result }: WheelRecord): string =>
  result === '自定义' ? '' : `${withoutNotes(title).replace(/是(什么)?$/, '')}：${result}`;

const withoutNotes = (text: string): string => text.replace(/（[^）]*）$/, '');
