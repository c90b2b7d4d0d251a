// What the rules look for among the cards, family by family. docs/cards.md tells who looks, and why.

/** One card of the family must answer to all that is said. */
export interface Wanted {
  /** Its action id, or its own id. */
  id?: string;
  /**
   * A pattern has no anchors in this table, so it may match anywhere in a name: /捌/ fits every
   * name that contains the character. Alternatives inside one pattern mean that either will do, as
   * in /稳定黑闪|半人半咒/, and /洄璇.*真球|真球.*洄璇/ takes the two words in either order. Leave out the g flag:
   * such a pattern remembers where it stopped, and a second test with the same object could miss.
   */
  name?: string | RegExp;
  /** By path inside `effect.special`; `true` only asks that something stands there. */
  special?: Record<string, string | true>;
  /**
   * Several tags are one demand on one card, not a choice between them. The cards of
   * jacobs_ladder, for example, must each carry all three angel tags. A wish that leaves this out
   * says nothing about tags.
   */
  tags?: string[];
  /**
   * It is asked only where the kind of card matters: 自缚帧 and the tracking screen of
   * kelzorn_shikigami must both be `defense`.
   */
  type?: string;
}

/**
 * Every id becomes a wish of its own, so ids('a', 'b') gives [{ id: 'a' }, { id: 'b' }], and both
 * must be met. A card that must also have a certain name, tag or effect cannot be written this
 * way; it needs an object with all its demands together, as shrine_cleave has.
 */
const ids = (...list: string[]): Wanted[] => list.map((id) => ({ id }));
/**
 * Each argument is a separate wish, while the alternatives inside a pattern are one. In
 * bombrix_core_shift, /防御|抗伤|姐姐/ and /猩猩|重击/ make two wishes: one card must fit the first and one
 * the second, but a single word of each is enough. Joining the two patterns with a bar would ask
 * for less, since one card would then do for both.
 */
const named = (...names: (string | RegExp)[]): Wanted[] => names.map((name) => ({ name }));
/**
 * There is one wish for each value, all on the same field: holding('starRageEffect',
 * 'mass_attack', 'mass_defense', 'pelldryx') gives three, so the family needs a card for every one
 * of those effects. A field with a dot, such as `bodyHopping.action`, stays a single key here;
 * whoever reads the wish has to follow it as a path. The values are compared as written, so `true`
 * for mere presence cannot be given through this helper.
 */
const holding = (field: string, ...values: string[]): Wanted[] =>
  values.map((value) => ({ special: { [field]: value } }));

/** A card that builds the stock and one that spends it. */
const stock = (layer: 'tactical' | 'disaster', kind: string): Wanted[] =>
  ['Gain', 'Cost'].map((change) => ({
    special: { [`${layer}ResourceKind`]: kind, [`${layer}Resource${change}`]: true },
  }));

/**
 * The volume0 and modern forms differ only in their id; name, tag and effects are asked of both
 * alike. The two effects are asked for by presence alone, so their numbers can be tuned without
 * touching this table. The tag is also the one that the cannon in the copy family names under
 * `maintenanceSpec.mandatoryWhileAnyUnitTag`. Rename it in one place only, and the two families no
 * longer speak of the same manifestation.
 */
const manifestation = (id: string): Wanted[] => [
  {
    id,
    name: /奎隆伊斯蜜完全显现/,
    tags: ['ysmeer_full_manifestation'],
    special: { calvenneYsmeerDamageScale: true, calvenneYsmeerManifestationDurationRounds: true },
  },
];

/**
 * The map at the end of jacobs_ladder puts these on all five of its wishes, the two written out
 * and the three from ids. It sets them after spreading the card, so tags written on a single wish
 * there would be overwritten. All five share this one array, so a reader must not change it.
 */
const ANGEL_TAGS = ['angel_technique', 'tormiden_ladder', 'jacobs_ladder'];

/**
 * Each key is a family, and each wish in its list needs a card that meets it in full. To the
 * compiler a key is any string, so a misspelt family is not caught there. stock('tactical',
 * 'nailMarks') gives two wishes, both with `tacticalResourceKind: 'nailMarks'`, one with
 * `tacticalResourceGain: true` and one with `tacticalResourceCost: true`. The miracles ask only
 * for the gain, so theirs is written out by hand. An empty list, as for
 * special_constitution_half_curse, keeps the family known but asks for no card.
 */
export const WANTED_CARDS: Readonly<Record<string, readonly Wanted[]>> = {
  tahlix_soul_melee: ids(
    'divergent_fist_delay',
    'melee_chain_pressure',
    'ce_burst_strike',
    'impact_timing_window',
  ),
  tahlix_after68_black_flash: [
    { id: 'ravokai_black_flash', special: { 'effects.ravokaiBlackFlash': true } },
    ...stock('tactical', 'cursedObjectSediment'),
    ...named(/沉淀/, /反领域/, /稳定黑闪|半人半咒/, /异常兑现|终结/),
  ],
  ten_shadows: [
    ...ids(
      'shikigami_intercept',
      'shadow_terrain_pressure',
      'shadow_storage',
      'incomplete_domain_shadow_support',
      'card_expand_wisterhal',
    ),
    { id: 'ten_shadows_round_deer', name: '柯兰黛' },
    { id: 'ten_shadows_piercing_ox', name: '斐穆罗' },
    ...named('莫蒂拉', '萨洛芬', '奎布瑞', '德姆布'),
  ],
  shrine: [
    ...ids(
      'dismantle_pressure',
      'cleave_adaptation',
      'shrine_furnace_prepare',
      'shrine_blade_tuning',
      'shrine_slash_guard',
      'shrine_slash_pressure',
      'open_domain_pressure',
      'card_sustain_open_slash',
    ),
    { id: 'shrine_dismantle', name: /解/ },
    { id: 'shrine_cleave', name: /捌/ },
    { id: 'shrine_furnace_open', name: '灶·开' },
  ],
  limitless: ids(
    'spatial_blue_resource',
    'spatial_red_reversal',
    'spatial_hollow_purple',
    'spatial_inviolable',
    'spatial_blue_attachment',
  ),
  idle_transfiguration: ids(
    'transfigured_swarm',
    'soul_touch_pressure',
    'body_morph_guard',
    'idle_transfiguration_013',
    'idle_transfiguration_014',
    'idle_transfiguration_015',
    'thaumelor_pressure',
    'card_force_soul_touch',
  ),

  zero_ce_heavenly_restriction: ids(
    'zero_ce_entry',
    'zero_ce_rampage_follow_up',
    'sure_hit_bypass_counter',
    'barrier_boundary_break',
    'zero_ce_fast_flank',
    'zero_ce_predatory_tracking',
    'zero_ce_forced_close_quarters',
  ),
  cursed_tool_user: [{ id: 'cursed_tool_combo', tags: ['咒具'] }],
  wendrabo: [{ id: 'wendrabo_heavy_blow', tags: ['咒具'] }],
  weapon_inventory_curse: [{ id: 'weapon_inventory_curse_cycle', name: '武器库咒灵换装' }],
  ophirant: [{ name: /奥菲兰/, tags: ['咒具'] }],
  vondrecol: [{ name: /冯德雷/, tags: ['咒具'] }],
  drisquane: ids('drisquane_restraint', 'drisquane_technique_break'),

  copy: [
    ...ids('ysmeer_assist', 'reverse_output_support', 'ce_reserve_release', 'copy_stock_candidate'),
    { id: 'copy_086', name: /复制刀/, special: { legacyCopyBladeDraw: true } },
    { id: 'copy_085', name: '伊斯蜜武库' },
    {
      id: 'calvenne_true_pure_love_cannon',
      name: '真-纯爱大炮',
      special: { 'maintenanceSpec.mandatoryWhileAnyUnitTag': 'ysmeer_full_manifestation' },
    },
  ],
  calvenne_ysmeer_manifestation_volume0: manifestation('calvenne_ysmeer_full_manifestation'),
  calvenne_ysmeer_manifestation_modern: manifestation('calvenne_ysmeer_modern_full_manifestation'),
  ysmeer_independent_unit: [
    ...stock('tactical', 'ysmeerManifestSustain'),
    ...named(/维持|拥抱|守护/, /光炮|武库|撕咬/),
  ],

  bralvent_trial_owner: ids(
    'press_contradiction',
    'lock_charge',
    'organize_evidence_chain',
    'enforce_confiscation',
  ),
  dromvell_jackpot_owner: ids(
    'accelerate_reach',
    'stabilize_probability',
    'risky_reach_loop',
    'jackpot_pressure',
  ),
  mythical_beast_amber: [
    ...ids(
      'brezzic_mythical_beast_release',
      'brezzic_charge_cursed_energy',
      'brezzic_thunder_charge_build',
      'brezzic_lightning_flash_movement',
      'brezzic_lightning_body_overload',
      'brezzic_electromagnetic_annihilation',
    ),
    { id: 'brezzic_emp_released', special: { 'effects.mythicalBeastAmberChargeDamageScale': true } },
  ],
  blood_manipulation: [
    { id: 'blood_manipulation_007', name: '伊芙缇', special: { 'bloodResource.role': 'blood_burst' } },
    { id: 'blood_manipulation_008', name: '洛弥瑟珀', special: { 'bloodResource.role': 'pierce_finisher' } },
    { id: 'blood_manipulation_009', name: '维鲁丝缠臂', special: { 'bloodResource.role': 'blood_builder' } },
    { id: 'blood_manipulation_010', name: '卡伦朵', special: { 'bloodResource.role': 'blood_guard' } },
    { id: 'blood_manipulation_011', name: '茉希恩', special: { 'bloodResource.role': 'pierce_builder' } },
  ],

  disaster_flames: [
    { id: 'burrask_heat_accumulation', name: '火山热积' },
    { id: 'burrask_lava_field', name: '熔岩地表' },
    { id: 'feature_disaster_flames_058', name: '火砾虫' },
    { id: 'feature_disaster_flames_059', name: '极之番陨' },
    { id: 'feature_disaster_flames_060', name: '掌心火山' },
    { id: 'burrask_coffin_heat_sustain' },
    ...stock('disaster', 'flameHeat'),
  ],
  disaster_plants: [
    { id: 'ondreth_life_drain', special: { lifeDrainHpRatio: true } },
    ...stock('disaster', 'curseSeeds'),
  ],
  disaster_tides: [
    ...ids('pholbri_sea_spread', 'pholbri_domain_fish_surehit'),
    ...stock('disaster', 'seaLayers'),
  ],
  smallpox_deity_countdown: [
    ...ids('smallpox_coffin_lock', 'smallpox_countdown_advance', 'smallpox_three_count_settle'),
    ...stock('disaster', 'poxCountdown'),
  ],

  special_constitution_curse_body: [
    ...holding('specialConstitutionEffect', 'curse_positive_energy_shell'),
    ...ids('curse_regen_candidate', 'curse_miasma', 'residue_distortion', 'domain_instinct_resistance'),
  ],
  special_constitution_physical_tyrant: holding('specialConstitutionEffect', 'physical_tyrant_awakening'),
  special_constitution_super_vessel: holding('specialConstitutionEffect', 'super_vessel_morvane_appeal'),
  special_constitution_half_curse: [],

  ratio_technique: stock('tactical', 'ratioWeakpoint'),
  straw_doll_technique: stock('tactical', 'nailMarks'),
  cursed_speech: [
    { id: 'tarquell_throat_care' },
    { special: { tacticalResourceStrain: true } },
    ...stock('tactical', 'throatStrain'),
  ],
  boogie_woogie: stock('tactical', 'boogieTempo'),
  bombrix_core_shift: [...stock('tactical', 'bombrixCoreCharge'), ...named(/防御|抗伤|姐姐/, /猩猩|重击/)],
  construction: [
    ...stock('tactical', 'constructionMaterial'),
    ...named(/洄璇.*真球|真球.*洄璇/, /甲胄|虫甲/),
  ],
  sky_manipulation: [...stock('tactical', 'skyFold'), ...named(/折返|反射|偏转/, /薄冰/)],
  granite_blast: [...stock('tactical', 'graniteCharge'), ...named(/甜点|续压|蓄压/, /爆破|炮/)],
  ice_formation: [...stock('tactical', 'iceLayers'), ...named(/蓄势|绯汀|冰凝/, /封|绝对|冰瀑|针/)],
  miracles: [{ special: { tacticalResourceKind: 'miracleStockpile', tacticalResourceGain: true } }],

  jacobs_ladder: [
    { id: 'angel_tormiden_ladder', name: /雅各布天梯/ },
    { id: 'angel_technique_extinguishment', name: /术式剥离/ },
    ...ids('angel_purifying_ray', 'angel_barrier_break', 'angel_wing_retreat'),
  ].map((card) => ({ ...card, tags: ANGEL_TAGS })),
  contract_recreation: [
    ...ids(
      'recontract_receipt_stock',
      'recontract_kitchen_knife',
      'recontract_santana_sedan',
      'recontract_excavator',
      'recontract_five_star_resort_week',
    ),
    {
      id: 'recontract_detached_house',
      special: { 'specialResolution.unfinishedTenShadowsDomainRule': true },
    },
  ],
  comedian: ids(
    'comedian_setup_bit',
    'feature_comedian_082',
    'feature_comedian_083',
    'feature_comedian_084',
    'comedian_absurd_recovery',
    'comedian_audience_roar',
  ),
  simple_domain_sword: ids(
    'wexmoor_stance_reset',
    'wexmoor_draw_defense',
    'wexmoor_counter_slash',
    'wexmoor_simple_domain_guard',
  ),
  wexmoor_guard: ids('wexmoor_ally_guard'),
  projection_sorcery: [
    ...named('二十四帧', '帧内闪击'),
    { name: '破帧刹那', special: { 'projectionSorcery.effect': 'frame_break' } },
    { name: '自缚帧', type: 'defense', special: { 'projectionSorcery.effect': 'self_bind' } },
    { name: '帧盾', special: { 'projectionSorcery.effect': 'frame_shield' } },
    { name: '帧率同步', special: { 'projectionSorcery.effect': 'sync' } },
    { name: '过帧驱动', special: { 'projectionSorcery.effect': 'overdrive' } },
  ],
  star_rage: [
    ...holding('starRageEffect', 'mass_attack', 'mass_defense', 'pelldryx'),
    { name: '黑洞终局', special: { starRageEffect: 'black_hole' } },
  ],
  black_bird_manipulation: [
    ...[/疾袭/, /骤袭/, /喋血/].map((name) => ({ name, special: { 'blackBirdSpec.effect': 'attack' } })),
    ...[/护身/, /傍身/, /奉血/].map((name) => ({ name, special: { 'blackBirdSpec.effect': 'defense' } })),
    { id: 'feature_black_bird_boost_one', name: '乌羽助力', special: { 'blackBirdSpec.effect': 'boost' } },
    { id: 'feature_black_bird_command', name: '乌羽号令' },
    { id: 'feature_black_bird_summon', name: '乌羽号召' },
  ],
  curse_spirit_manipulation: [
    ...named('奥洛佩', '希瑟莉', '化身卢内瓦'),
    { id: 'maximum_pomberly', name: '极之番-潘柏', special: { maximumPomberlySpec: true } },
    ...holding('bodyHopping.action', 'prepare_transfer'),
  ],
  kelzorn_shikigami: [
    { id: 'kelzorn_wendaquist_pordrevik_shikigami_orbit_domain' },
    { id: 'kelzorn_wendaquist_pordrevik_shikigami_tracking_screen', type: 'defense' },
  ],
  inverse: [{ special: { 'inverseDamageCurve.statusId': true } }],
};
