import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { SessionEvent } from '../sesiones/eventos.ts';
import { enEspanol } from './idioma.ts';
import { NOTA_SIN_ESPANOL, Notas } from './notas.ts';

const dice = (text: string): SessionEvent => ({
  type: 'assistant',
  message: { content: [{ type: 'text', text }] },
});
const usa = (name: string): SessionEvent => ({
  type: 'assistant',
  message: { content: [{ type: 'tool_use', name }] },
});
const vivo = (event: object): SessionEvent => ({ type: 'stream_event', event });
const letras = (text: string) =>
  vivo({ type: 'content_block_delta', delta: { type: 'text_delta', text } });

test('lo que antecede a una herramienta es nota; lo demás es respuesta', () => {
  const casos: [string, SessionEvent[], string[]][] = [
    ['al acabar el turno', [dice('Ya **está**.'), { type: 'result' }], ['burbuja Ya **está**.']],
    ['al irse la sesión', [dice('Ya está.'), { type: 'varemo_fin' }], ['burbuja Ya está.']],
    [
      'una nota en un renglón y sin marcas',
      [dice('- Leo la **balanza**\n2. y `Bancos.xlsx`'), dice('Luego cruzo.'), usa('Read')],
      ['nota Leo la balanza y Bancos.xlsx Luego cruzo.'],
    ],
    [
      'una nota en inglés',
      [dice('Let me check the file'), usa('Bash')],
      [`nota ${NOTA_SIN_ESPANOL}`],
    ],
    [
      'una pregunta deja su mensaje',
      [dice('Dime:'), usa('mcp__varemo__preguntar')],
      ['burbuja Dime:'],
    ],
    [
      'lo de un agente no cuenta',
      [dice('Va.'), { ...usa('Read'), parent_tool_use_id: 'u1' }, { type: 'result' }],
      ['burbuja Va.'],
    ],
    [
      'letra por letra se decide al acabar el mensaje, y el bloque completo no se repite',
      [
        vivo({ type: 'content_block_start', content_block: { type: 'text' } }),
        letras('Ya qu'),
        letras('edó.'),
        dice('Ya quedó.'),
        vivo({ type: 'message_delta', delta: { stop_reason: 'end_turn' } }),
        { type: 'result' },
      ],
      ['escribe', 'burbuja Ya quedó.'],
    ],
  ];
  for (const [que, eventos, esperado] of casos) {
    const dichas: string[] = [];
    const notas = new Notas({
      alBurbuja: texto => dichas.push(`burbuja ${texto}`),
      alNota: texto => dichas.push(`nota ${texto}`),
      alEscribir: () => dichas.push('escribe'),
    });
    for (const evento of eventos) notas.evento(evento);
    assert.deepEqual(dichas, esperado, que);
  }
});

test('se sabe si un texto está en español', () => {
  const casos: [string | undefined, boolean][] = [
    ['Show the size of my folder', false],
    ['Leyendo la balanza de la empresa', true],
    ['Read file año', true],
    ['BBVA 4471', true],
    [undefined, true],
  ];
  for (const [texto, si] of casos) assert.equal(enEspanol(texto), si, texto);
});
