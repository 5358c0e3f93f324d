import assert from 'node:assert/strict';
import { test } from 'node:test';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import type { Concluida } from '../comun/puente.ts';
import { loQueChoco } from './clave.ts';
import { crearCorrecciones } from './crear.ts';

function crear() {
  const corridos: (readonly string[])[] = [];
  const pedidas: unknown[] = [];
  const suyas = crearCorrecciones({
    async enEsta(_, programa, args, como) {
      corridos.push([programa, ...args]);
      if (como?.entrada) pedidas.push(JSON.parse(como.entrada));
      return { dicho: { id: 'C4', estado: 'retirada', mensaje: '[C4] …' } };
    },
    async guardar(_, { nombre, programa, args }) {
      corridos.push([nombre, programa, ...args('/d/a.docx')]);
      return { ok: true, ruta: '/d/a.docx', dicho: {} };
    },
  });
  return { suyas, corridos, pedidas };
}

test('lo que se concluyó llega al programa tal como se dijo, aunque empiece con guion', async () => {
  const { suyas, corridos } = crear();
  const todo = {
    trabajo: comoTrabajo('/a'),
    id: 'C4',
    quien: 'Ana  Solís',
    texto: '-1,250,000.00',
    razon: 'Lo vi con\nel contador',
    fuente: 'F.pdf',
    dice: 'Dice esto.',
    lugar: ' ',
    vio: 'Bajarla',
  };
  const casos: [Concluida['resultado'], string[]][] = [
    [
      'fundamento',
      ['fundamento', '--quien=Ana Solís', '--fuente=F.pdf', '--dice=Dice esto.', '--vio=Bajarla'],
    ],
    ['se_queda', ['retirar', '--quien=Ana Solís', '--vio=Bajarla']],
    ['cambia', ['cambiar', '--quien=Ana Solís', '--texto=-1,250,000.00', '--vio=Bajarla']],
    [
      'insiste',
      ['insistir', '--quien=Ana Solís', '--razon=Lo vi con el contador', '--vio=Bajarla'],
    ],
    // Quién decide lo dice su cuenta, no la página.
    ['autoriza', ['autorizar', '--razon=Lo vi con el contador', '--vio=Bajarla']],
    ['pedir_al_cliente', ['pedir', '--texto=-1,250,000.00']],
  ];
  for (const [resultado, [accion, ...args]] of casos) {
    await suyas.concluirCorreccion({ ...todo, resultado });
    assert.deepEqual(corridos.pop(), ['correcciones.py', accion, '--id=C4', ...args]);
  }
  const raro = await suyas.concluirCorreccion({ ...todo, resultado: 'socio' as 'cambia' });
  assert.deepEqual([raro, corridos], [{ error: 'No sé qué se decidió.' }, []]);
});

test('una aclaración que choca se anota con su aviso, y la lista del socio lleva a la empresa y el día', async () => {
  const { suyas, corridos, pedidas } = crear();
  const aviso = { tipo: 'cifra' as const, por_que: 'Dice otra cosa.', fuente: 'F.pdf', monto: 12 };
  const suya = {
    papel: 'Bancos',
    rubro: '500',
    conversacion: 'x',
    razon: 'Lo vi ahí',
    insiste: true,
  };
  await suyas.confirmarAclaracion({
    trabajo: comoTrabajo('/a'),
    quien: 'Ana',
    texto: 'Son 3',
    aviso,
    ...suya,
  });
  const dicha = { origen: 'aclaracion', que: 'Son 3', de: 'Ana', quien: 'Ana', ...aviso, ...suya };
  assert.deepEqual(pedidas, [dicha]);
  await suyas.socioWord({ trabajo: comoTrabajo('/a') });
  const [nombre, ...orden] = corridos.pop()!;
  assert.match(nombre!, /^Lo que se sostuvo contra un aviso \(\d{1,2}-\d{1,2}-\d{4}\)\.docx$/);
  assert.deepEqual(orden, ['correcciones.py', 'socio', '--docx', '/d/a.docx']);
});

test('la norma del aviso se lee como en toda la aplicación; lo que dijo alguien, como lo dijo', () => {
  const renglones = [
    ['El aviso', 'Falta la prueba. Norma: NIA 500 (Revisada), ¶7.'],
    ['Su fundamento', 'Lo dice la NIA 500 (Revisada)'],
  ];
  const socioMarkdown = renglones.map(([que, dicho]) => `- **${que}:** ${dicho}`).join('\n');
  const leida = loQueChoco({ socio: [{ renglones }], socioMarkdown });
  const dichos = ['Falta la prueba. Norma: NIA 500 Revisada, párrafo 7.', renglones[1]![1]];
  assert.deepEqual(
    leida.socio[0]!.renglones.map(([, dicho]) => dicho),
    dichos,
  );
  assert.equal(
    leida.socioMarkdown,
    `- **El aviso:** ${dichos[0]}\n- **Su fundamento:** ${dichos[1]}`,
  );
});
