import assert from 'node:assert/strict';
import { test } from 'node:test';
import { cuandoEs } from '../../../cimientos/texto/comun/cuando_fue.ts';
import { deLaCompu, pastilla } from '../../../equipo/reparto/comun/respaldo.ts';
import { ejemplo, ejemploSimulacro } from './ejemplo.ts';
import { bytes, NO_SE_PROBO, nombreOneDrive, SIN_ONEDRIVE } from './palabras.ts';
import type { BackupAuditState, BackupDrill, BackupView } from './registros.ts';
import { conSinDonde, juntas, porRevisarDonde, vista } from './vista.ts';

const AHORA = new Date(2026, 10, 12, 20, 0).getTime();
const en = (...cuando: [dia: number, hora: number, minuto: number]) =>
  new Date(2026, 10, ...cuando).toISOString();
const cabeza = ({ tono, chip, titulo, detalle }: BackupView) => [tono, chip, titulo, detalle];

test('cuándo, cuánto y dónde, como se platica', () => {
  const casos: [string | null, string][] = [
    [en(12, 0, 5), 'hoy a las 12:05 de la mañana'],
    [en(12, 1, 31), 'hoy a la 1:31 de la mañana'],
    [en(12, 12, 0), 'hoy a las 12:00 de la tarde'],
    [en(12, 19, 0), 'hoy a las 7:00 de la noche'],
    [en(11, 13, 0), 'ayer a la 1:00 de la tarde'],
    [en(3, 9, 0), 'el 3 de noviembre'],
    ['nunca', ''],
    [null, ''],
  ];
  for (const [fecha, dice] of casos) assert.equal(cuandoEs(fecha, AHORA), dice);
  assert.deepEqual([undefined, 2 ** 20, 212_000_000, 3 * 2 ** 30].map(bytes), [
    '1 KB',
    '1.0 MB',
    '202 MB',
    '3.0 GB',
  ]);
  assert.deepEqual(
    ['OneDrive', 'OneDrive - Despacho Ejemplo', 'OneDrive-Despacho Ejemplo', null].map(
      nombreOneDrive,
    ),
    ['tu OneDrive', ...Array(2).fill('el OneDrive de Despacho Ejemplo'), 'tu OneDrive'],
  );
});

test('lo peor de la compu es lo que se ve primero', () => {
  const caso = (cual: Parameters<typeof ejemplo>[0]) =>
    vista(ejemplo(cual, AHORA), { ahora: AHORA });
  const alDia = caso('al_dia');
  const hoy = 'Hoy a las 3:10 de la mañana';
  assert.deepEqual(cabeza(alDia), ['verde', 'Al día', 'Tus auditorías están respaldadas', hoy]);
  assert.equal(alDia.auditorias[0]!.texto, `${hoy} · 14 copias · 202 MB`);
  assert.match(alDia.texto, /el OneDrive de Despacho Ejemplo.*, ni Microsoft\.$/);
  const atrasado = [
    'amarillo',
    'Atrasado',
    'Hay un respaldo atrasado',
    'Atrasado: el 9 de noviembre',
  ];
  assert.deepEqual(cabeza(caso('atrasado')), atrasado);

  const sinEscribir = caso('sin_escribir');
  assert.equal(sinEscribir.titulo, 'Una auditoría no se pudo respaldar');
  assert.deepEqual(sinEscribir.diagnostico, {
    falla: sinEscribir.texto,
    motivo: 'no se pudo escribir en su carpeta',
    codigo: 'EPERM al crear',
  });
  const { diagnostico: _, ...loQueSeLee } = sinEscribir;
  assert.doesNotMatch(JSON.stringify(loQueSeLee), /EPERM/);

  const titulos = (['falta', 'atrasado', 'al_dia'] as const).map(estado => {
    const suya = { estado, ultimo: { fecha: en(9, 3, 10) } };
    return [vista([suya, suya, suya]).titulo, vista([suya]).texto.includes(', cerrada con')];
  });
  assert.deepEqual(titulos, [
    ['3 auditorías no se pudieron respaldar', false],
    ['Hay 3 respaldos atrasados', false],
    ['Tus auditorías están respaldadas', true],
  ]);

  const prueba = vista([{ estado: 'prueba', empresa: 'Empresa de prueba' }]);
  assert.deepEqual([prueba.tono, prueba.detalle], [null, 'Con tu primera auditoría']);
});

test('uno que no pasó su prueba está en rojo, también junto a una auditoría nueva, hasta que se guarda otro', () => {
  const [mala, buena] = ejemplo('ya_no_esta', AHORA) as [BackupAuditState, BackupAuditState];
  const roja = vista([mala, buena], { ahora: AHORA });
  assert.deepEqual(cabeza(roja), [
    'rojo',
    'No pasó',
    'Un respaldo no pasó la prueba',
    'No pasó la prueba',
  ]);
  assert.deepEqual(
    roja.auditorias.map(({ tono }) => tono),
    ['rojo', 'verde'],
  );
  assert.match(roja.simulacro!.texto, /ya no está en su carpeta/);
  const alProbar = { ahora: AHORA, simulacro: ejemploSimulacro(true, AHORA) };
  assert.deepEqual(vista([mala, buena], alProbar).simulacro, roja.simulacro);
  assert.equal(vista([mala, { estado: 'nunca' }], { ahora: AHORA }).chip, 'No pasó');
  const otra = { ...mala, ultimo: { ...mala.ultimo!, fecha: new Date(AHORA).toISOString() } };
  assert.equal(vista([otra, buena], { ahora: AHORA }).tono, 'verde');

  // Una prueba que no se pudo hacer no dice nada del respaldo.
  const sinProbar = vista([buena], { ahora: AHORA, simulacro: NO_SE_PROBO });
  assert.deepEqual([sinProbar.tono, sinProbar.simulacro?.chip], ['verde', 'Sin probar']);
  const muchos = { ...ejemploSimulacro(true, AHORA), archivos: 12_412 };
  const paso = vista([buena], { ahora: AHORA, simulacro: muchos });
  assert.match(
    paso.simulacro!.texto,
    / 12,412 archivos iguales .* cambiaron 3 en tu carpeta, que van en el siguiente\. Esa carpeta ya se borró\.$/,
  );
  assert.equal(
    vista([buena], { ahora: AHORA, simulacro: ejemploSimulacro(false, AHORA) }).tono,
    'rojo',
  );
});

test('la prueba de todas se cuenta junta, también al abrir la hoja después', () => {
  // En México es una tarde; en UTC empezó un día y acabó al siguiente.
  const buena = (archivos: number, dia = 11): BackupDrill => ({
    fecha: new Date(Date.UTC(2026, 10, dia, 23, 10 + (archivos % 60))).toISOString(),
    de: en(dia, 3, 10),
    ok: true,
    archivos,
    despues: { cambiaron: 1, nuevos: 0 },
  });
  const mala = { fecha: '', ok: false, problemas: ['x'] };
  assert.equal(juntas([buena(1), NO_SE_PROBO, mala]), mala, 'la que falló no la tapa nadie');
  assert.equal(juntas([{ fecha: '', ok: false, razon: 'sin_respaldo' }]), null);

  const ultimo = { fecha: en(11, 3, 10) };
  const deEntonces = [buena(412), buena(100)];
  // La tercera no se pudo probar esa vez: la suya es de hace días.
  const lista = [...deEntonces, buena(7, 3)].map(simulacro => ({
    estado: 'al_dia',
    ultimo,
    simulacro,
  }));
  const alAcabar = vista(lista, { ahora: AHORA, simulacro: juntas(deEntonces) }).simulacro;
  assert.match(alAcabar!.texto, /512 archivos iguales .* cambiaron 2 en tu carpeta/);
  assert.deepEqual(vista(lista, { ahora: AHORA }).simulacro, alAcabar);
});

test('sin dónde guardarlo se dice antes de intentarlo', () => {
  const nueva = { trabajo: '/a', empresa: 'ACME', estado: 'nunca' };
  assert.deepEqual(porRevisarDonde([nueva], {}), ['/a']);
  assert.deepEqual(porRevisarDonde([nueva], { onedrive: '/OneDrive' }), []);
  const [suya] = conSinDonde([nueva], ['/a']);
  assert.equal(suya?.texto, SIN_ONEDRIVE);
  const { titulo, pideDestino, elegido, diagnostico } = vista([suya!]);
  assert.equal(titulo, 'Sin respaldo: esta compu no tiene OneDrive');
  assert.deepEqual([pideDestino, elegido, diagnostico], [true, false, null]);
});

test('a quien trabaja sin despacho no se le dice que algo falló, ni que lo intente', () => {
  const suya = { estado: 'falta', razon: 'sin_despacho', texto: 'Cópiala a otro disco.' };
  const { titulo, texto, diagnostico, sinDespacho } = vista([suya, suya]);
  assert.equal(titulo, 'Sin respaldo: esta compu no es de un despacho');
  assert.deepEqual([texto, diagnostico, sinDespacho], [suya.texto, null, true]);
});

test('en «Tu equipo», cada compu con su pastilla', () => {
  const ultimo = { fecha: en(12, 1, 31) };
  const resumen = deLaCompu([{ estado: 'al_dia', ultimo }, { estado: 'prueba' }]);
  assert.deepEqual(pastilla(resumen, AHORA), { texto: 'Respaldo: hoy', tono: 'verde' });
  const conNueva = deLaCompu([{ estado: 'al_dia', ultimo }, { estado: 'nunca' }]);
  assert.deepEqual(conNueva, { estado: 'nunca', ultimo: null });
  // Aquí también se perdió el que se perdió.
  const simulacro = { fecha: en(12, 2, 0), ok: false, razon: 'sin_respaldo' };
  assert.equal(deLaCompu([{ estado: 'al_dia', ultimo, simulacro }])?.estado, 'falta');
  assert.equal(deLaCompu([{ estado: 'prueba' }]), null);
  assert.equal(pastilla(null), null);
  assert.equal(pastilla({ estado: 'falta' })?.tono, 'rojo');
});
