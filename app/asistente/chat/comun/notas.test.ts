import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { SessionEvent } from '../../sesiones/comun/eventos.ts';
import { enEspanol } from './idioma.ts';
import { NOTA_SIN_ESPANOL, Notas, textoDeNota } from './notas.ts';

const texto = (text: string) => ({ type: 'text', text });
const usa = (name: string) => ({ type: 'tool_use', name });
const dice = (...content: object[]): SessionEvent => ({ type: 'assistant', message: { content } });
const pedazo = (event: object): SessionEvent => ({ type: 'stream_event', event });
const fin: SessionEvent = { type: 'result' };

const TABLA = 'Los saldos:\n\n| Banco | Saldo |\n|--|--|\n| BBVA | $1 |';
const CON_NOMBRES =
  'Son dos:\n\n| Cliente | Saldo |\n|--|--|\n| Bank of America | $1 |\n| The Home Depot | $2 |';
const LISTA = '- la balanza\n- los auxiliares\n- las pólizas';
const CON_BLANCOS = 'Faltan:\n\n1. La balanza.\n\n2. Los auxiliares.\n\n3. Las pólizas.';
const CARTA = `La carta para la matriz:\n\n${'Please confirm to us the balance of the account. '.repeat(9).trim()}`;
const CARTA_CORTA = CARTA.replace('La carta para la matriz', 'Carta lista');
const LARGO = 'Revisé la balanza de la empresa. '.repeat(13).trim();
const RESPUESTAS = [TABLA, CON_NOMBRES, LISTA, CON_BLANCOS, LARGO, CARTA, CARTA_CORTA];

test('un texto es respuesta o nota según lo que sigue', () => {
  const casos: [que: string, eventos: SessionEvent[], burbujas: string[], notas: string[]][] = [
    [
      'dos textos antes de una herramienta son un solo paso, sin marcas',
      [dice(texto('1. Abro **`la balanza`**')), dice(texto('## y el mayor')), dice(usa('Read'))],
      [],
      ['Abro la balanza y el mayor'],
    ],
    [
      'una nota en otro idioma, también con su tabla',
      ['Check the file', 'Check the files:\n\n| Banco | Saldo |\n|--|--|\n| BBVA | $1 |'].flatMap(
        t => [dice(texto(t)), dice(usa('Read'))],
      ),
      [],
      [NOTA_SIN_ESPANOL, NOTA_SIN_ESPANOL],
    ],
    [
      'la pregunta deja su tarjeta debajo del mensaje',
      [dice(texto('Me falta **algo**')), dice(usa('mcp__x__preguntar'))],
      ['Me falta **algo**'],
      [],
    ],
    [
      'una tabla, una lista o un texto largo son para la persona, aunque después ponga al día su plan',
      [...RESPUESTAS, 'Sigo con:\n- a\n- b'].flatMap(t => [
        dice(texto(t)),
        dice(usa('TaskUpdate')),
      ]),
      RESPUESTAS,
      ['Sigo con: a b'],
    ],
    ['el turno acabó', [dice(texto(' Listo ')), fin, fin], ['Listo'], []],
    [
      'contestó, puso al día su plan y ya no agregó nada',
      [
        dice(texto('Abro la **balanza**'), usa('Read')),
        dice(texto('Son **$1**.'), usa('TaskUpdate')),
        fin,
      ],
      ['Son **$1**.'],
      ['Abro la balanza', 'Son $1.'],
    ],
    [
      'si ya contestó, o dejó una tarjeta, o se cortó, su última nota sigue siendo nota',
      [
        dice(texto(TABLA), usa('TaskUpdate')),
        dice(texto('Sigo'), usa('Read')),
        fin,
        dice(texto('Busco'), usa('Read')),
        dice(usa('mcp__x__preguntar')),
        fin,
        dice(texto('Cuento'), usa('Read')),
        { ...fin, terminal_reason: 'aborted_streaming' },
      ],
      [TABLA],
      ['Sigo', 'Busco', 'Cuento'],
    ],
    [
      'la sesión acabó a medio escribir',
      [
        pedazo({ type: 'content_block_delta', delta: { type: 'text_delta', text: 'Iba a de' } }),
        { type: 'varemo_fin' },
      ],
      ['Iba a de…'],
      [],
    ],
    [
      'lo que se cortó a medio escribir no parece completo',
      [
        ...['El saldo es $4', 'El saldo es $4,250,000.', '| Etapa |\n| --'].flatMap(t => [
          dice(texto(t)),
          { ...fin, terminal_reason: 'aborted_streaming' },
        ]),
        { ...dice(texto('Son $4')), aborted: true },
        pedazo({ type: 'message_delta', delta: {} }),
      ],
      ['El saldo es $4…', 'El saldo es $4,250,000.', '| Etapa |\n| --', 'Son $4…'],
      [],
    ],
    [
      'lo escrito a pedazos no se repite al llegar completo',
      [
        pedazo({ type: 'content_block_delta', delta: { type: 'text_delta', text: 'Hola' } }),
        dice(texto('Hola')),
        pedazo({ type: 'message_delta', delta: { stop_reason: 'end_turn' } }),
        fin,
      ],
      ['Hola'],
      [],
    ],
    [
      'lo de un agente no cuenta',
      [{ ...dice(texto('Voy por mi lado')), parent_tool_use_id: 'a' }, fin],
      [],
      [],
    ],
  ];
  for (const [que, eventos, burbujas, notas] of casos) {
    const oido = { burbujas: [] as string[], notas: [] as string[] };
    const decide = new Notas({
      alBurbuja: t => oido.burbujas.push(t),
      alNota: t => oido.notas.push(t),
    });
    for (const ev of eventos) decide.evento(ev);
    assert.deepEqual(oido, { burbujas, notas }, que);
  }
});

test('una nota que se quedó repitiendo renglones no detiene a la aplicación', () => {
  // Lo que trabajó, no lo que esperó a una compu ocupada.
  const antes = process.cpuUsage();
  assert.equal(textoDeNota(`- Abro${'\n'.repeat(80_000)} 2) la balanza`), 'Abro la balanza');
  assert.ok(process.cpuUsage(antes).user < 1_000_000);
});

test('se distingue el español, y en la duda cuenta como español', () => {
  const casos: [string | null, boolean][] = [
    ['Read the first sheet', false],
    ['Leyendo la hoja de bancos', true],
    ['Check list: conciliación', true],
    ['BBVA 4521', true],
    ['', true],
    [null, true],
  ];
  for (const [frase, si] of casos) assert.equal(enEspanol(frase), si, String(frase));
});
