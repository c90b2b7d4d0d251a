// The night of 维林事变. All but the entrance is seen only during a run, so each step says where to look then.
import { defineCourse } from '../course.ts';

export const NIGHT_COURSES = [
  defineCourse({
    id: 'velin',
    title: '维林事变',
    summary: '理解行动时间、路线、队伍、节点和持久化。',
    group: '剧情玩法',
    route: { mainTab: 'duel', battlePage: 'velin' },
    trigger: { type: 'first-visit-and-node' },
    availability: { requiresLogin: true },
    steps: [
      {
        id: 'entry',
        target: '#velinEnterBtn',
        title: '带一名卡内角色入帐',
        body: '登录卡里至少要存有一名角色，才能进入维林事变。走到一半可以离开，进度留在这台设备上，回来接着走。',
      },
      {
        id: 'hud',
        target: '.velin-hud',
        title: '留意时刻和危险度',
        body: '行动开始后，顶部会显示时刻、阶段危险度和本次积分。危险度越高，敌人越强，得分也越多。',
      },
      {
        id: 'party',
        target: '.velin-party-panel',
        title: '伤势会带到下一场',
        body: '每名成员剩下的体势和咒力（CE）都会带进下一场。输掉一场，整夜就结束，所以派人之前先看看队伍；手机上点“队伍状态”。',
      },
      {
        id: 'tree',
        target: '#velinEventTreeViewport',
        title: '下一站由你来选',
        body: '在行动图上点金色节点，就向前推进。每阶段三条线选一条，全程只能改道一次。往哪里走，教程不会替你选。',
      },
    ],
  }),
];
