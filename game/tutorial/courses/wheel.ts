// A life on the wheel, its record, and the story that is told of it.
import { defineCourse } from '../course.ts';

/**
 * Takes a player from drawing a life on the wheel, through its log and export, to having it
 * written up as a story. Each course sits on its own main tab: run, results and aiNarrative. Only
 * ai-summary carries a condition, requiresLogin. Steps are shown in list order, and the texts lean
 * on it: the wheel course ends by sending the player to download a life before restarting, and the
 * results course explains that download. Step ids must differ within a course, but targets need
 * not: review and export both point at #resultLog. A course needs at least two steps to pass the
 * catalogue check.
 */
export const WHEEL_COURSES = [
  defineCourse({
    id: 'wheel',
    title: '转盘',
    summary: '从模式选择到抽取结果，完成一轮角色人生。',
    group: '转盘与结果',
    route: { mainTab: 'run' },
    steps: [
      {
        id: 'mode',
        target: '.play-mode-control',
        title: '先选抽取方式',
        body: '“随机”把一生全交给转盘；“半自定义”让你在部分人设转盘上自己挑。转盘转动期间不能更改。',
      },
      {
        id: 'wheel',
        target: '#wheelArea',
        title: '一次回答一个问题',
        body: '上方是问题，盘上是答案。点黄线上的“抽取”，停稳后会自动去下一站。教程不会替你抽，也不会替你选。',
      },
      {
        id: 'settings',
        target: '.wheel-settings-panel',
        title: '调成自己的节奏',
        body: '转多久、结果停多久，要不要动画、音效和语音，都在这里调。这几项不改变概率，“重置”也不动抽取记录。',
      },
      {
        id: 'restart',
        target: '#restartBtn',
        title: '重启之前先留底',
        body: '“重启流程”会立刻清空这一生，不再问第二遍。想留着它，先去“结果”下载。只是暂时离开的话，下次可以接着抽。',
      },
    ],
  }),
  defineCourse({
    id: 'results',
    title: '结果与导出',
    summary: '查看、复制和复用本轮转盘结果。',
    group: '转盘与结果',
    route: { mainTab: 'results' },
    steps: [
      {
        id: 'review',
        target: '#resultLog',
        title: '回看这一生',
        body: '每抽一次，这里就多一行：时刻、问题和答案。还空着的话，先回“转盘”抽几站。',
      },
      {
        id: 'reuse',
        target: '#combatExportBtn',
        title: '把角色带去对战',
        body: '抽完基础属性，就能导出战力编码，再到角色设计工作台导入，让这个人上场。用“转盘(旧)”抽的一生没有这个按钮。',
      },
      {
        id: 'export',
        target: '#resultLog',
        title: '把记录整份带走',
        body: '点上方的“下载 MD”，整份记录会存成一个文本文件。这里只保留当前这一生，请在重启之前下载。',
      },
    ],
  }),
  defineCourse({
    id: 'ai-summary',
    title: 'AI 总结',
    summary: '安全地生成故事、总结与战斗叙事。',
    group: '转盘与结果',
    route: { mainTab: 'aiNarrative' },
    availability: { requiresLogin: true },
    steps: [
      {
        id: 'kind',
        target: '#aiNarrativeKind',
        title: '先定写成什么',
        body: '抽完了，选“完整人生经历”；抽到一半，选“当前阶段小结”。觉得前后对不上，可以做一次“流程合理性检查”。',
      },
      {
        id: 'provider',
        target: '.ai-provider-settings-summary',
        title: '看清由谁来写',
        body: '默认模式花 AI 积分，每次的价格标在模型旁边；自定义模式用你自己的服务。关闭 AI 时，由本机整理一份简短的记录。',
      },
      {
        id: 'generate',
        target: '#generateAiNarrativeBtn',
        title: '确认之后再生成',
        body: '先抽过一段人生，这里才有东西可写。AI 开着时，按下它会把抽取记录发给所选的服务。写好的文章不会自动发布。',
      },
    ],
  }),
];
