import assert from 'node:assert/strict';
import test from 'node:test';
import { porVerificar } from './citas.ts';
import { ver } from './comillas.ts';
import {
  aQuien,
  citaVisible,
  enNota,
  esCrudo,
  noEsta,
  seLePregunta,
  sinCrudo,
  sinRutas,
} from './palabras.ts';
import { listaLarga } from './parrafos.ts';

test('las rutas se ven como lugar y nombre', () => {
  const nombrar = (ruta: string) => {
    const partes = ruta.split(/[/\\]/);
    return { nombre: partes.pop()!, lugar: partes.pop() ?? '' };
  };
  const casos = [
    ['Quedó en /home/ana/Clientes/Balanza.xlsx.', 'Quedó en Clientes › Balanza.xlsx.'],
    ['`/mnt/c/Clientes/a b.xlsx` y `el diff`', '`Clientes › a b.xlsx` y `el diff`'],
    ['/Users/ana/OneDrive - Mi Despacho/x.pdf: sí', 'OneDrive - Mi Despacho › x.pdf: sí'],
    ['En /Users/Ana Paz/Norte, S.A. de C.V./2 Caja/a b.xlsx.', 'En 2 Caja › a b.xlsx.'],
    ['En /home/ana/Norte. Falta IVA/ISR', 'En ana › Norte. Falta IVA/ISR'],
    ['De /home/ana/a.xlsx Bancos/Caja', 'De ana › a.xlsx Bancos/Caja'],
    ['IVA/ISR, F18/3', 'IVA/ISR, F18/3'],
    ['```\n/home/ana/x\n```', '```\n/home/ana/x\n```'],
  ] as const;
  for (const [escrito, visto] of casos) assert.equal(sinRutas(escrito, nombrar), visto);
  assert.equal(sinRutas('/home/ana/x'), '/home/ana/x');
});

test('un texto sin pies ni cabeza no detiene a la página', () => {
  const casos: [string, (largo: string) => unknown][] = [
    ['](', ver],
    ['“«', ver],
    ['corrida 20260714-101500 ', ver],
    ['NIA 330 ¶18, ', ver],
    ['Falta: a, ', largo => listaLarga(`${largo}\n`)],
    ['(a), S.A. y ', largo => listaLarga(`Falta: ${largo}`)],
    [' ', largo => citaVisible(`a${largo}b`, 'archivo')],
    ['.', largo => sinRutas(`/home/ana/a${largo}b`, nombre => ({ nombre, lugar: '' }))],
    [' Ab', largo => sinRutas(`/home/ana/a${largo}b`, nombre => ({ nombre, lugar: '' }))],
    ['/A B', largo => sinRutas(`/home/ana${largo}`, nombre => ({ nombre, lugar: '' }))],
    [' ', largo => porVerificar(`por verificar${largo}NIA ni NIA 505`)],
  ];
  for (const [pedazo, regla] of casos) {
    const largo = pedazo.repeat(80_000 / pedazo.length);
    const desde = process.cpuUsage();
    regla(largo);
    assert.ok(process.cpuUsage(desde).user < 400_000, `con «$pedazo»`);
  }
});

test('un archivo citado se ve con su nombre', () => {
  const casos = [
    ['02/Balanza (AGENTE).xlsx', 'archivo', 'Balanza'],
    ['C:\\Clientes\\ACME\\', 'carpeta', 'ACME'],
    ['https://sat.gob.mx/x.pdf', 'archivo', 'https://sat.gob.mx/x.pdf'],
    ['02/Balanza.xlsx', undefined, 'Balanza.xlsx'],
    ['IVA/ISR', undefined, 'IVA/ISR'],
    ['(AGENTE).xlsx', 'archivo', '(AGENTE).xlsx'],
  ] as const;
  for (const [cita, tipo, visto] of casos) assert.equal(citaVisible(cita, tipo), visto);
  assert.equal(
    enNota('Ver `02/Balanza.xlsx`', () => 'archivo'),
    'Ver `Balanza`',
  );
  assert.equal(noEsta('/x/Acta.pdf'), 'No se encontró “Acta”: ya no está en su carpeta.');
});

test('la salida cruda de un programa no llega a la persona', () => {
  for (const crudo of [
    'ValueError',
    'Error: no',
    'spawn ENOENT',
    'corre fila.py',
    'usa --json',
    'en /home/ana',
    'D:\\x',
  ])
    assert.equal(sinCrudo(crudo, 'No se pudo.'), 'No se pudo.', crudo);
  assert.equal(sinCrudo('', 'No se pudo.'), 'No se pudo.');
  assert.equal(esCrudo('Error al abrir: revisa el archivo - o pide otro'), false);
});

test('a quién se le pregunta lleva su «a» o su «al»', () => {
  const casos = [
    ['Al  encargado', 'al encargado'],
    ['El cliente', 'al cliente'],
    ['Cliente (tesorería)', 'al cliente (tesorería)'],
    ['La dirección', 'a la dirección'],
    ['Socia', 'a la socia'],
    ['Quien firma', 'a quien firma'],
    ['A Quien firma', 'a quien firma'],
    ['a Laura Paz', 'a Laura Paz'],
    ['Laura Paz', 'a Laura Paz'],
    ['Contador del cliente', 'al contador del cliente'],
    ['Contadora general', 'a la contadora general'],
    ['Presidente del consejo', 'al presidente del consejo'],
    ['ACME', 'a ACME'],
    [' ', ''],
  ] as const;
  for (const [quien, dicho] of casos) assert.equal(aQuien(quien), dicho);
  assert.equal(seLePregunta('Cliente'), 'Se le pregunta al cliente');
  assert.equal(seLePregunta(undefined), '');
});
