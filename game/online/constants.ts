// The fixed words and numbers of online play that the page and the server share.
import { deepFreeze } from '../base/json.ts';

export const ONLINE_PROTOCOL = 'vesk_online_battle_v2';
export const R66_RULESET_REVISION = 'r66-authoritative-command-v2';
export const R66_RESOURCE_TIMING = 'regen-before-actions-v2';
/** Named when a server is refused. What decides is its capabilities. */
export const REQUIRED_SERVER_BUILD_VERSION = 'V3.6-server-authoritative-direct-r14-20260719';
export const ONLINE_ROOM_PATH = '/online-room';

/** Without I, O, 0 and 1, which are mistaken for each other. */
export const ROOM_ID_ALPHABET = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789';
export const MAX_ONLINE_SPECTATORS = 12;
export const ROOM_LOG_LIMIT = 100;
export const DECLARATION_LIMIT = 80;
/** What a points room answers to a rematch, and what its players read beforehand. */
export const ONE_GAME_ONLY = '积分赛房间只进行一局，请重新匹配或创建房间。';
export const PASS_TURN_ACTION_ID = 'online_pass_turn';
export const OWNER_SEAT_VERSION = 'owner-seat-v1';

export const PHASES = deepFreeze([
  'preparing',
  'battle_starting',
  'turn_selecting',
  'turn_resolving',
  'reviewing',
  'ended',
] as const);
export type RoomPhase = (typeof PHASES)[number];

export const RANKED_FLOW_STEPS = deepFreeze([
  'selecting',
  'assessing',
  'queueing',
  'accepting',
  'versus',
  'battling',
  'recap',
] as const);
export type RankedFlowStep = (typeof RANKED_FLOW_STEPS)[number];
