/** Words too common to tell what a question is about. Those under three letters are never counted anyway. */

const SPANISH = `
  algo algunas algunos ante antes como con contra cual cuando del desde donde durante ella ellas
  ellos entre era erais eramos eran eras eres esa esas ese eso esos esta estaba estabais estabamos
  estaban estabas estad estada estadas estado estados estamos estando estar estaremos estara estaran
  estaras estare este esto estos estoy estuve estuviera estuvierais estuvieramos estuvieran
  estuvieras estuvieron estuviese estuvieseis estuviesemos estuviesen estuvieses estuvimos estuviste
  estuvisteis estuviéramos estuviésemos estuvo está estábamos estáis están estás esté estéis estemos
  estén estés fue fuera fuerais fueramos fueran fueras fueron fuese fueseis fuesemos fuesen fueses
  fui fuimos fuiste fuisteis fuéramos fuésemos habida habidas habido habidos habiendo habremos habra
  habran habras habre habria habriais habriamos habrian habrias habéis había habíais habíamos habían
  habías han has hasta hay haya hayamos hayan hayas hayáis hemos hube hubiera hubierais hubieramos
  hubieran hubieras hubieron hubiese hubieseis hubiesemos hubiesen hubieses hubimos hubiste
  hubisteis hubiéramos hubiésemos hubo las les los mas mis mucho muchos muy más mía mías mío míos
  nada nos nosotras nosotros nuestra nuestras nuestro nuestros otra otras otro otros para pero poco
  por porque que quien quienes qué sea seamos sean seas sentid sentida sentidas sentido sentidos
  seremos sera seran seras sere seria seriais seriamos serian serias seréis será serán serás seré
  sería seríais seríamos serían serías sien siendo sin sobre sois somos son soy sus suya suyas suyo
  suyos también tanto tendremos tendra tendran tendras tendre tendria tendriais tendriamos tendrian
  tendrias tened tenemos tenga tengamos tengan tengas tengo tengáis tenida tenidas tenido tenidos
  teniendo tenéis tenía teníais teníamos tenían tenías tiene tienen tienes todo todos tus tuve
  tuviera tuvierais tuvieramos tuvieran tuvieras tuvieron tuviese tuvieseis tuviesemos tuviesen
  tuvieses tuvimos tuviste tuvisteis tuviéramos tuviésemos tuvo tuya tuyas tuyo tuyos una uno unos
  vosotras vosotros vuestra vuestras vuestro vuestros éramos`;

/**
 * A question's language is not detected, so the three lists apply to every question together. An
 * entry therefore hides the same spelling in the other languages too: "pot" and "van" from the
 * Catalan list are also left out of English questions. Consider this before adding a word.
 */
const ENGLISH = `
  myself our ours ourselves you your yours yourself yourselves him his himself she her hers herself
  its itself they them their theirs themselves what which who whom this that these those are was
  were been being have has had having does did doing the and but because until while for with about
  against between into through during before after above below from down out off over under again
  further then once here there when where why how all any both each few more most other some such
  nor not only own same than too very can will just don should now`;

/**
 * Accents are significant, because `foldText` composes them but does not strip them. "perquè" does
 * not cover "perque", which would need an entry of its own.
 */
const CATALAN = `
  abans ahir això allò algun alguna algunes alguns altre altres amb aprop aquell aquella aquelles
  aquells aquest aquesta aquestes aquests cada com contra dalt del dins dintre dóna donat durant ell
  ella elles ells els encara entre érem eren ets fins fora han has havia les més meu meva molt mon
  nosaltres per però perquè poc pot quan que què qui semblant ses seu seva seves seus sobre sóc són
  sota teu teva tot tothom una unes uns van vosaltres`;

/**
 * `mostUsedWords` looks words up here after it has folded them and deleted their punctuation. An
 * entry must therefore be in lower case, with composed accents and without apostrophes or hyphens,
 * or it never matches. Words that occur in several lists, such as "has" and "contra", collapse
 * into one entry. The lists start with a line break, so without `trim` the split would also yield
 * an empty string. Stop words are filtered out before the cut to the maximum number of words, so
 * they take no places in the cloud.
 */
export const stopWords: ReadonlySet<string> = new Set(
  [SPANISH, ENGLISH, CATALAN].flatMap((words) => words.trim().split(/\s+/)),
);
