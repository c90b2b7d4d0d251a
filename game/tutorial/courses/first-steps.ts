// For whoever has just come through the gate: the way around the page, and the login card.
import { defineCourse } from '../course.ts';

/**
 * Supplies the two introductory courses, which the catalogue puts ahead of all others. Both begin
 * on the 'run' tab, and only the last step of the login course leaves it: its action replaces the
 * route with the duel settings, where the card manager is ringed, and going back to an earlier
 * step means the 'run' route again. The durations are written out, so they override the derived
 * ones and don't follow the number of steps: with a fifth step, 'getting-started' would still say
 * 3 minutes, where 5 × 0.7 = 3.5 would give 4.
 */
export const FIRST_COURSES = [
  defineCourse({
    id: 'getting-started',
    title: '首次游玩',
    summary: '认识登录、主导航和教程中心。',
    group: '入门',
    route: { mainTab: 'run' },
    estimateMinutes: 3,
    trigger: { type: 'manual-or-login' },
    steps: [
      {
        id: 'identity',
        target: '#loginCardGate',
        title: '没有卡也能进站',
        body: '转盘和单人对战不用登录。想保存角色、使用 AI 或参加积分赛，再点“登录卡”回到入口，按“使用普通登录卡登录”领一张。',
      },
      {
        id: 'navigation',
        target: '.tabs',
        title: '从导航换乘各页',
        body: '“转盘”抽一个人的一生，“玄契对战”用手札打一场，“结果”留着抽取记录。手机上，其余页面收在“更多”里。',
      },
      {
        id: 'safe-actions',
        target: '.top-actions',
        title: '教程只负责指路',
        body: '登录卡、AI 设置和问题报告都在这一组按钮里。教程只会切换页面、滚动和高亮；抽取、开战、匹配、调用 AI，都等你自己按。',
      },
      {
        id: 'replay',
        target: '#tutorialCenterBtn',
        title: '随时回来再听一遍',
        body: '全部课程都在“教程中心”，学过的也能重播。想先动手试试，就点“收起教学”，进度会替你留着。',
      },
    ],
  }),
  defineCourse({
    id: 'login-cards',
    title: '登录卡与保存库',
    summary: '在 Android 或 Web 中正确选择、导入和维护登录卡。',
    group: '入门',
    route: { mainTab: 'run' },
    estimateMinutes: 3,
    trigger: { type: 'login-action' },
    steps: [
      {
        id: 'choose',
        target: '#loginCardUseBtn',
        title: '用一张图片登录',
        body: '登录卡是一张 PNG，存着你的昵称和角色。在入口点“使用登录卡登录”，选中原文件；截图和压缩过的图片读不出来。',
      },
      {
        id: 'import',
        target: '#loginCardLibraryImportBtn',
        title: '安卓版先导入保存库',
        body: '安卓版把卡收在保存库里：先点“导入登录卡”，再点“使用此卡登录”。网页版没有保存库，直接选文件即可。',
      },
      {
        id: 'manage',
        target: '#loginCardManager',
        action: { type: 'navigate', mainTab: 'duel', battlePage: 'settings' },
        title: '改完记得带走新卡',
        body: '昵称、卡面和卡内角色都在这里管理。在浏览器里改过之后，请点“导出登录卡副本”。副本同样能登录，请勿转借。',
      },
    ],
  }),
];
