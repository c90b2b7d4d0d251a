// What a keyboard may write in place of the characters that the rules know: full-width digits, traditional forms.

export function toPlainCharacter(sign: string): string {
  if (/[０-９％＋－．]/.test(sign)) return String.fromCharCode(sign.charCodeAt(0) - 0xfee0);
  return SIMPLIFIED.get(sign) ?? sign;
}

/** Each traditional character, with its simplified form behind it. Only those of which rules are made. */
const PAIRS =
  '體体點点復复獲获層层對对敵敌傷伤擊击續续維维時时後后護护減减雙双輪轮個个給给讓让當当從从餘余無无視视氣气動动術术閃闪' +
  '開开結结場场戰战鬥斗損损補补並并達达處处於于過过強强發发釋释為为間间會会將将條条隻只單单獨独進进離离遠远穩稳負负領领' +
  '滿满費费額额禦御僅仅數数療疗癒愈靈灵掛挂變变調调換换該该這这張张則则還还沒没兩两幾几機机來来標标轉转擁拥狀状態态驅驱' +
  '與与類类殺杀現现總总終终賦赋儲储積积攢攒疊叠燒烧獻献犧牺奪夺竊窃隨随內内裡里';

const SIMPLIFIED: ReadonlyMap<string, string> = new Map(
  Array.from(PAIRS.matchAll(/(.)(.)/gs), ([, traditional = '', simplified = '']) => [
    traditional,
    simplified,
  ]),
);
