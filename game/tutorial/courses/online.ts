// Against other players: in a room of one's own, and through the ranked queue.
import { defineCourse } from '../course.ts';

/**
 * Defines the two courses for play against others, one for rooms and one for the ranked queue,
 * each on its own battle page and each requiring a login. That requirement replaces the empty
 * availability which defineCourse would otherwise fill in. The durations come from the steps: four
 * give 2.8, shown as 3 minutes, and five give 3.5, shown as 4. A position in a course is a plain
 * index from 0, so 'accept' is 3 in the ranked one, and a step inserted before it would make 3
 * mean 'queue'. stepAt only clamps: a stored 7 becomes 4, 'recap', but a shifted index passes
 * unnoticed.
 */
export const ONLINE_COURSES = [
  defineCourse({
    id: 'online',
    title: '联机模式',
    summary: '从官方服务器连接到双方锁定与服务器结算。',
    group: '联机与积分',
    route: { mainTab: 'duel', battlePage: 'online' },
    availability: { requiresLogin: true },
    steps: [
      {
        id: 'network',
        target: '#onlineSyncSettingsDetails',
        title: '先确认服务器',
        body: '平时用官方联机服务器即可，不必改动。创建或加入房间失败时，展开这一栏，点“测试官方服务器”。',
      },
      {
        id: 'room',
        target: '#onlineRoomSetupDetails',
        title: '创建或加入房间',
        body: '一人选好模式和角色，创建房间，把房间码或邀请链接发出去；另一人填进来加入。只想看看，就点“观战”。',
      },
      {
        id: 'character-lock',
        target: '#onlineLockCharacterBtn',
        title: '看清角色再锁定',
        body: '进入房间后，“锁定角色”才会亮起，双方都锁定就开战。开战前想换人，在“房间与邀请”里进房的那一栏改选，锁定就会解除。',
      },
      {
        id: 'turn-lock',
        target: '#onlineLockTurnBtn',
        title: '每回合锁定一次',
        body: '开战后，选好手札再点“锁定行动”；不出牌就点“锁定待机”。双方都锁定，服务器才结算。锁定的行动不能撤回。',
      },
    ],
  }),
  defineCourse({
    id: 'points',
    title: '积分赛',
    summary: '完成角色评估、全服匹配、接受与结算。',
    group: '联机与积分',
    route: { mainTab: 'duel', battlePage: 'points' },
    trigger: { type: 'first-visit-and-stage' },
    availability: { requiresLogin: true },
    steps: [
      // The ranked flow turns to these steps by their places, so their order stays.
      {
        id: 'identity',
        target: '#pointsMatchCharacterSelect',
        title: '选一名参赛角色',
        body: '官方角色和存进登录卡的自制角色都可以报名，比赛卡按赛事规则来。选好角色和战区，积分记在当前这张卡上。',
      },
      {
        id: 'assessment',
        target: '#pointsMatchFlowPanel',
        title: '服务器先校验战力',
        body: '从选人到结算共七站，亮着的就是你所在的一站。开始匹配后，服务器先校验角色；没有通过，原因会写在这里。',
      },
      {
        id: 'queue',
        target: '#pointsStartMatchmakingBtn',
        title: '排队等一位对手',
        body: '服务器优先找实力接近的真人。常规匹配等久了会安排战术人机，那一局的积分会打折。排队期间可以取消。',
      },
      {
        id: 'accept',
        target: '#pointsMatchAcceptanceActions',
        title: '在倒计时内确认',
        body: '找到对手后，黄线上会出现“接受对战”，教程不会替你按。双方都接受才开战，超时会退出队列。开战后可点“收起教学”腾出画面。',
      },
      {
        id: 'recap',
        target: '#pointsHistoryDetails',
        title: '打完看看积分',
        body: '结算后，积分由服务器记到你的卡上，本赛季的名次请看总积分榜。往届的榜单收在“历史赛季”里，展开就能查。',
      },
    ],
  }),
];
