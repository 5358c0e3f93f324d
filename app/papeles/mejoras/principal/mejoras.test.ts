import assert from 'node:assert/strict';
import { copyFileSync, existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { programa as correr, python, pythonAparte } from '../../../../plugin/de-prueba.ts';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import { RAIZ } from '../../../cimientos/nucleo/principal/lugares.ts';
import { crearEnEsta } from '../../../cimientos/panel/principal/en_esta.ts';
import { delPapel, todas } from '../comun/leer.ts';
import { mensajeMejorado } from '../comun/mensajes.ts';
import { comoQuedo, pastillasDe } from '../comun/palabras.ts';
import { crearMejoras } from './crear.ts';

test('lo que pide una persona queda anotado y le llega entero al asistente; su archivo, sólo en su auditoría', async () => {
  const casa = carpetaPasajera();
  const { trabajo } = correr('auditoria_ejemplo.py', ['crear', '--base', casa]).dicho;
  const registro = () => readFileSync(join(trabajo, '_control/mejoras.jsonl'), 'utf8');
  const papel = correr('avance.py', ['ver'], { cwd: trabajo }).dicho.papeles.find(
    (uno: { estado: string; corregido?: object }) => uno.estado === 'listo' && uno.corregido,
  );
  const corrida = join(trabajo, '_control/corridas', papel.corrida);
  const { entrega } = JSON.parse(readFileSync(join(corrida, 'estado.json'), 'utf8'));
  const libro = entrega.find((ruta: string) => ruta.endsWith('.xlsx'));

  const deOtra = { trabajo: join(casa, 'Añil'), nombres: ['Añil'] };
  const entorno = { VAREMO_VEDADO_AL_DIA: join(casa, 'vedado.json') };
  writeFileSync(entorno.VAREMO_VEDADO_AL_DIA, JSON.stringify({ auditorias: [deOtra] }));

  let escoge: () => string[] = () => [];
  const base = {
    conocida: (una: unknown) => una === trabajo,
    alCambiar: () => {},
    puerta,
    escritorio: { elegirArchivos: async () => escoge() },
    persona: async () => '',
    programa: (
      nombre: string,
      args: string[],
      { cwd, entrada }: { cwd: string; entrada?: string },
    ) =>
      pythonAparte([join(RAIZ, 'plugin/programas', nombre), ...args], {
        cwd,
        entorno,
        ...(entrada && { entrada: JSON.parse(entrada) }),
      }),
  };
  const enEsta = crearEnEsta(base as unknown as Parameters<typeof crearEnEsta>[0]);
  const mejoras = crearMejoras({ ...base, enEsta } as unknown as Parameters<
    typeof crearMejoras
  >[0]);
  const pedido = { trabajo, rubro: papel.rubro, papel: papel.nombre, quien: ' Ana ' };

  const ya = await mejoras.mejorar({ ...pedido, texto: ' --Otra\nletra ', ya: true });
  assert.ok('ok' in ya);
  assert.match(ya.mensaje!, /^\[Mejora M1\] Ana pide, para “.+ya: “--Otra\nletra”/);
  assert.deepEqual(await mejoras.mejorar({ ...pedido, texto: '  ' }), {
    error: 'Escribe qué le cambiarías.',
  });

  // Cancelar no anota nada; pedirlo de una que no está en esta compu, tampoco.
  const suya = join(casa, 'Mi versión.xlsx');
  copyFileSync(join(corrida, 'antes', libro.split('/').at(-1)), suya);
  const eraAntes = registro();
  assert.deepEqual(await mejoras.mejoraArchivo(pedido), { cancelado: true });
  escoge = () => [suya];
  const ajeno = { ...pedido, trabajo: comoTrabajo(casa) };
  assert.match(JSON.stringify(await mejoras.mejoraArchivo(ajeno)), /Primero elige una auditoría/);
  assert.equal(registro(), eraAntes);

  const version = await mejoras.mejoraArchivo(pedido);
  assert.ok('ok' in version, JSON.stringify(version));
  assert.ok(version.cambios.total > 0);
  assert.match(version.mensaje, /`_control\/mejoras\/M2\/Mi versión\.xlsx`\. Contra la entrega/);

  // Lo que no se puede comparar queda guardado, y se dice por qué.
  writeFileSync(suya, 'no es un libro');
  const rota = await mejoras.mejoraArchivo(pedido);
  assert.ok('error' in rota && rota.id === 'M3');
  assert.match(rota.error, /no se pudo abrir/);
  assert.equal(
    readFileSync(join(trabajo, '_control/mejoras/M3/Mi versión.xlsx'), 'utf8'),
    'no es un libro',
  );
  // La misma que entregó Varemo tampoco es un cambio que su papel espere.
  escoge = () => [join(trabajo, libro)];
  const misma = await mejoras.mejoraArchivo(pedido);
  assert.ok('ok' in misma && misma.cambios.total === 0);
  // Ni la de otro papel, aunque todo parezca haber cambiado.
  const arqueo = 'entregas/500 EFECTIVO EN CAJA Y BANCOS/2026/Arqueo de caja (AGENTE).xlsx';
  escoge = () => [join(trabajo, arqueo)];
  const deOtro = await mejoras.mejoraArchivo(pedido);
  assert.ok('error' in deOtro, JSON.stringify(deOtro));
  assert.match(deOtro.error, /^Ese archivo es de otro papel, “Arqueo de caja”: /);
  // Ni la de otro cliente, que se llama igual: ahí no se queda.
  const conArriba = (celda: string, dice: string, quedaEn: string) =>
    python([
      '-c',
      `import sys; from openpyxl import load_workbook
libro, celda, dice, queda_en = sys.argv[1:]
libro = load_workbook(libro); libro.worksheets[0][celda] = dice; libro.save(queda_en)`,
      join(trabajo, libro),
      celda,
      dice,
      quedaEn,
    ]);
  conArriba('A1', 'Añil, S.A. de C.V.', suya);
  escoge = () => [suya];
  const ajena = await mejoras.mejoraArchivo(pedido);
  assert.ok('error' in ajena && /^Ese archivo es de otro cliente: /.test(ajena.error));
  assert.equal(existsSync(join(trabajo, '_control/mejoras/M6/Mi versión.xlsx')), false);
  // La suya sí, aunque el papel salió con otro nombre arriba y ella le puso el que lleva.
  conArriba('A2', 'Cédula', join(corrida, 'entregado', libro.split('/').at(-1)));
  escoge = () => [join(trabajo, libro)];
  const conSuNombre = await mejoras.mejoraArchivo(pedido);
  assert.ok('ok' in conSuNombre, JSON.stringify(conSuNombre));
  const dichas = await mejoras.mejorasDelPapel({ ...pedido, papel: papel.nombre.toUpperCase() });
  assert.deepEqual(
    dichas.map(({ id, resultado }) => [id, resultado?.estado]),
    [
      ['M7', undefined],
      ['M6', 'no_aplica'],
      ['M5', 'no_aplica'],
      ['M4', 'no_aplica'],
      ['M3', 'no_aplica'],
      ['M2', undefined],
      ['M1', undefined],
    ],
  );
  assert.deepEqual(
    todas(registro()).map(({ id, via, cambios }) => [id, via, cambios !== null]),
    [
      ['M7', 'mejorado', true],
      ['M6', 'mejorado', false],
      ['M5', 'mejorado', false],
      ['M4', 'mejorado', true],
      ['M3', 'mejorado', false],
      ['M2', 'mejorado', true],
      ['M1', 'ya', false],
    ],
  );
});

test('la versión de un papel de Word se cuenta por párrafos', () => {
  const pide = { id: 'M1', rubro: '100', papel: 'Memorándum', quien: 'Ana', texto: 'x' };
  const comparada = { total: 1, archivo: '_control/mejoras/M1/Memo.DOCX' };
  assert.match(mensajeMejorado(pide, comparada).visible!, /cambia 1 párrafo\./);
  const [una] = todas(
    [
      { tipo: 'comentario', ...pide },
      { tipo: 'comparacion', id: 'M1', ...comparada, total: 3 },
    ]
      .map(renglon => JSON.stringify(renglon))
      .join('\n'),
  );
  assert.equal(pastillasDe(una!).at(-1)!.texto, '3 párrafos cambiaron');
});

test('de cada mejora vale lo último que le pasó, y un renglón a medias no se lleva a las demás', () => {
  const renglon = (tipo: string, mas: object = {}, id = 'M1') =>
    JSON.stringify({ tipo, id, ...mas });
  const pide = renglon('comentario', { papel: 'Caja', quien: 'Ana', texto: 'x' });
  const entro = { estado: 'instructivo_paso', entro: true, instructivo: true, nota: 'Listo' };
  const con = (...renglones: string[]) => {
    const [una] = todas(
      [renglon('resultado', entro), pide, '{"tipo": "coment', ...renglones].join('\n'),
    );
    return [una!.estado, una!.tono, una!.nota, una!.entro !== null, una!.deshacer];
  };
  assert.deepEqual(con(), ['Por revisar', 'azul', 'Lo ve el asistente.', false, false]);
  const resultado = renglon('resultado', entro);
  assert.deepEqual(con(renglon('resultado', { estado: 'papel' }), resultado), [
    'Ya está en el instructivo',
    'ok',
    'Listo. Pasó su prueba desde cero.',
    true,
    true,
  ]);
  // Mientras la corrección no llega a lo entregado, el papel no se corrigió.
  const fue = (...destinos: string[]) => renglon('resultado', { estado: 'papel', destinos });
  assert.equal(con(fue('empresa'))[0], 'Se cambió su plantilla');
  assert.equal(con(fue('empresa'), fue('entrega', 'empresa'))[0], 'Se corrigió el papel');
  const deshecho = renglon('deshecho', { quien: 'Luis' });
  assert.deepEqual(con(renglon('version'), resultado, deshecho), [
    'Se deshizo',
    undefined,
    'Listo. Lo deshizo Luis.',
    false,
    false,
  ]);
  // La forma que se deshizo ya no se ofrece para el año que sigue.
  const forma = renglon('resultado', { estado: 'papel', forma: true });
  assert.deepEqual(
    [[], [deshecho]].map(mas => todas([pide, forma, ...mas].join('\n'))[0]!.forma),
    [true, false],
  );
  // La regla general que alguien dejó aquí ya no se ofrece ni se lee que vaya a salir.
  const propone = { papel: 'Caja', via: 'revision', causa: 'regla', regla: 'Cuenta todo.' };
  const deRegla = (...mas: string[]) => {
    const [una] = todas([renglon('comentario', propone), ...mas].join('\n'));
    return [una!.estado, una!.regla, una!.reglaEstado!.texto];
  };
  assert.deepEqual(deRegla(), ['Va a Varemo', 'Cuenta todo.', 'Regla general: por salir']);
  assert.deepEqual(deRegla(renglon('regla_aqui', { quien: 'Ana' })), [
    'No va a Varemo',
    undefined,
    'Regla general: se queda aquí',
  ]);
  // Tampoco en la hoja de su papel se lee que sigue en el instructivo.
  const [suya] = delPapel([pide, resultado, deshecho].join('\n'), '', 'Caja');
  assert.deepEqual(comoQuedo(suya!), {
    pastilla: { texto: 'Se deshizo' },
    nota: 'Lo deshizo Luis.',
  });
  const [entera] = delPapel([pide, resultado].join('\n'), '', 'Caja');
  assert.equal(comoQuedo(entera!).nota, 'Listo. Pasó su prueba desde cero.');
});
