import assert from 'node:assert/strict';
import { test } from 'node:test';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import { crearEvidencia } from './crear.ts';

test('al programa le llega lo que escribió la persona, y sólo si está completo', async () => {
  const corridos: (readonly string[])[] = [];
  const suyas = crearEvidencia({
    async enEsta(_, programa, args) {
      corridos.push([programa, ...args]);
      return { dicho: { ok: true } };
    },
    async guardar(_, { programa, args }) {
      corridos.push([programa, ...args('/d/a.docx')]);
      return { ok: true, ruta: '/d/a.docx', dicho: {} };
    },
  });
  const bueno = {
    trabajo: comoTrabajo('/a'),
    ejercicio: '2026',
    quien: ' Ana  Solís ',
    id: 'R3',
    conclusion: '--json no es una opción:\n se probó completo.',
    vio: '4c1f',
  };
  const malos: [object, RegExp][] = [
    [{ ejercicio: '' }, /Primero elige/],
    [{ id: 'r3' }, /No se encontró ese riesgo/],
    [{ id: `R${'1'.repeat(13)}` }, /No se encontró ese riesgo/],
    [{ conclusion: 'se       probó      todo' }, /una o dos frases/],
    [{ quien: ' ' }, /Escribe tu nombre/],
  ];
  for (const [mal, dice] of malos) {
    const dicho = await suyas.concluirRiesgo({ ...bueno, ...mal });
    assert.match('error' in dicho ? dicho.error : '', dice);
  }
  const indicio = {
    ...bueno,
    clave: '4101|corte',
    accion: 'descartar' as const,
    vio: '4|65',
    porque: '- Ya se  probó en su papel.',
  };
  const otros: [object, RegExp][] = [
    [{ clave: '4101' }, /No se encontró esa propuesta/],
    [{ clave: '4101|corte|x' }, /No se encontró esa propuesta/],
    [{ porque: 'Ya se    probó.' }, /por qué no va a la matriz/],
  ];
  for (const [mal, dice] of otros) {
    const dicho = await suyas.decidirIndicio({ ...indicio, ...mal });
    assert.match('error' in dicho ? dicho.error : '', dice);
  }
  const deOtra = { ...bueno, cual: 'alta' as 'riesgos' };
  assert.deepEqual(await suyas.evidenciaEnWord(deOtra), { error: 'No se encontró esa lista.' });
  assert.deepEqual(corridos, []);
  assert.deepEqual(await suyas.concluirRiesgo(bueno), { ok: true });
  await suyas.decidirIndicio(indicio);
  await suyas.decidirIndicio({ ...indicio, accion: 'matriz', porque: '' });
  await suyas.evidenciaEnWord({ ...bueno, cual: 'semaforo' });
  assert.deepEqual(corridos, [
    [
      'riesgos.py',
      'concluir',
      '--id=R3',
      '--conclusion=--json no es una opción: se probó completo.',
      '--quien=Ana Solís',
      '--vio=4c1f',
      '--ejercicio=2026',
    ],
    [
      'riesgos.py',
      'descartar',
      '--porque=- Ya se probó en su papel.',
      '--indicio=4101|corte',
      '--quien=Ana Solís',
      '--vio=4|65',
      '--ejercicio=2026',
    ],
    [
      'riesgos.py',
      'anotar',
      '--indicio=4101|corte',
      '--quien=Ana Solís',
      '--vio=4|65',
      '--ejercicio=2026',
    ],
    ['semaforo.py', 'markdown', '--docx', '/d/a.docx', '--ejercicio=2026'],
  ]);
});
