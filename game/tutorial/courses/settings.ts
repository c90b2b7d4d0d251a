// What is set once and seldom looked at again: the settings, the news of a version, the tools of an administrator.
import { defineCourse } from '../course.ts';

/**
 * Lays out the tutorial courses for the settings, the changelog and the debug tools as plain data,
 * each handed to defineCourse. A route names the main tab, and sometimes the battle page, that a
 * course belongs to; global-settings gives none. The triggers differ: global-settings has
 * first-open, changelog manual, debug-tools debug-first-enable, and battle-settings leaves it out.
 * Progress is stored under the course id with a step index, so renaming an id loses what a player
 * completed, and reordering steps makes a stored index point at another step. Targets are CSS
 * selectors and the bodies describe how the page behaves, so both must follow changes there.
 */
export const SETTINGS_COURSES = [
  defineCourse({
    id: 'battle-settings',
    title: '对战设置',
    summary: '管理显示、性能、皮肤和登录卡角色。',
    group: '设置',
    route: { mainTab: 'duel', battlePage: 'settings' },
    steps: [
      {
        id: 'appearance',
        target: '.duel-visual-settings',
        title: '换一身卡面',
        body: '界面颜色和卡牌皮肤可以对着预览挑，只改外观，不改数值。点“恢复默认外观”之后，导入的皮肤不再保留。',
      },
      {
        id: 'performance',
        target: '#duelLiteModeToggle',
        title: '卡顿时开极简模式',
        body: '极简模式会减少对战里的动画、阴影和预览，规则和结算照旧。手机发热或掉帧时可以打开，随时能关。',
      },
      {
        id: 'card-manager',
        target: '#loginCardManager',
        title: '整理卡内角色',
        body: '登录后，可以在这里编辑或删除卡内角色。删除不能撤销，请先核对勾选了谁；在浏览器里改完，记得导出登录卡副本。',
      },
    ],
  }),
  defineCourse({
    id: 'global-settings',
    title: '全局设置',
    summary: '配置 AI、电脑规划、性能和异形屏。',
    group: '设置',
    trigger: { type: 'first-open' },
    steps: [
      {
        id: 'ai-mode',
        target: '#aiProviderMode',
        title: '决定用不用 AI',
        body: '“默认”用本站的服务，花 AI 积分；“自定义”接你自己的服务；“关闭 AI”也照样能抽转盘、打对战。调用 AI 要先登录。',
      },
      {
        id: 'security',
        target: '#aiByokKeyInput',
        title: '看管好自己的 Key',
        body: '选了“自定义”才会出现 Key 输入框。Key 会发往你填的地址，请只填信得过的服务；公用设备上别开“长期保存到本机”。',
      },
      {
        id: 'compute',
        target: '#duelCpuComputeModeSelect',
        title: '电脑在哪里想牌',
        body: '“自动”和“云端”先请服务器替电脑选牌，失败就回到本机；“本地”全在这台设备上算。网络不稳时，可以选本地。',
      },
      {
        id: 'screen',
        target: '#appDisplayCutoutModeSelect',
        title: '避开刘海和挖孔',
        body: '“异形屏区域”是给安卓版用的，网页版平时不显示；默认避开摄像头。改成填满屏幕后，如果有按钮被挡住，改回来就好。',
      },
    ],
  }),
  defineCourse({
    id: 'changelog',
    title: '更新日志与反馈',
    summary: '确认当前版本并找到问题反馈入口。',
    group: '帮助',
    route: { mainTab: 'changelog' },
    trigger: { type: 'manual' },
    steps: [
      {
        id: 'version',
        target: '#changelog',
        title: '先看是哪一版',
        body: '最上面是当前的版本号，下面是这一版的改动。觉得哪里和上次不一样，可以先来这里对一对。',
      },
      {
        id: 'feedback',
        target: '#feedbackContactBtn',
        title: '出了问题找站长',
        body: '先点“下载问题报告”，再连同版本号和出错前的操作一起交给站长。这一栏只是告示，不会替你发出任何消息。',
      },
    ],
  }),
  defineCourse({
    id: 'debug-tools',
    title: '调试工具',
    summary: '理解审阅树、图谱、原始库和模板工具。',
    group: '调试',
    route: { mainTab: 'tree' },
    trigger: { type: 'debug-first-enable' },
    availability: { debugOnly: true },
    steps: [
      {
        id: 'enable',
        target: '#debugToggle',
        title: '调试模式的开关',
        body: '调试模式供管理员检查流程，会显示权重、条件和隐藏强度，也会剧透。想正常玩一局，请先在这里关掉。',
      },
      {
        id: 'inspect',
        target: '#flowTree',
        title: '顺着审阅树核对',
        body: '审阅树按流程列出各个节点，展开就能看到选项、权重和去向。在这里翻看，不会改动正在抽的这一生。',
      },
      {
        id: 'raw',
        target: '.tabs',
        title: '另外几件工具',
        body: '“路线图谱”画出整个流程，“原始转盘库”列出全部词条，“模板原型”只生成预览。调试时改过的词条，刷新后恢复原样。',
      },
    ],
  }),
];
