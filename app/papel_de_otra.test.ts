import assert from 'node:assert/strict';
import { cpSync, existsSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { programa, programaAparte, python } from '../plugin/de-prueba.ts';
import { compusDelEquipo, hastaQue } from './equipo/de-prueba.ts';

const PAPEL = 'Conciliación bancaria';
const FUENTE = 'Balanza diciembre.txt';

// Dos compus de verdad, y una carpeta que viaja entre ellas.
test('un papel hecho en una compu se revisa y se aprueba en otra, y las dos lo ven', async t => {
  const equipo = await compusDelEquipo(t, { ana: 'encargada', julian: 'socio' });
  const { abrir, darVuelta, de, foto, leer, llevar } = equipo;
  const rubros = [{ clave: '500', nombre: 'Efectivo en caja y bancos' }];
  for (const { trabajo: cwd } of [de('ana'), de('julian')]) {
    const alcance = { rubros, papeles: [{ rubro: '500', nombre: PAPEL }] };
    const args = ['alcance', '--desde', '-'];
    assert.equal(programa('avance.py', args, { cwd, entrada: alcance }).falla, null);
  }
  writeFileSync(join(de('ana').cliente, FUENTE), 'Bancos 100');

  // El asistente de Ana lo hace, y su copia llega al legajo del equipo.
  let ana = await abrir('ana');
  // Un papel sólo cita lo que ya está en la copia de la carpeta del cliente.
  const copia = join(`${de('ana').trabajo} (espejos)`, '2026', 'cliente', 'archivos', FUENTE);
  await hastaQue(() => existsSync(copia), 'no se copió la carpeta del cliente');
  await ana.pica('#entrada-chat');
  await ana.escribe('Haz el papel de la conciliación bancaria');
  await ana.tecla('Enter');
  await ana.seVe('#lista-revisar');
  const registro = join(de('ana').trabajo, '_control', 'legajo.json');
  await hastaQue(
    () =>
      existsSync(registro) &&
      [`${PAPEL}.xlsx`, FUENTE].every(uno => leer('ana', 'legajo.json').includes(uno)),
    'su copia y su fuente no llegaron al legajo',
  );
  await ana.cerrar();
  // Entregó además una carta: se aprueba con él, y también se tiene que poder ver.
  const { trabajo: cwd, entorno } = de('ana');
  const hecha = JSON.parse(leer('ana', 'avance.json')).ejercicios['2026'].papeles[0].corrida;
  const estado = JSON.parse(leer('ana', `corridas/${hecha}/estado.json`));
  const suyo = estado.entrega.find((ruta: string) => ruta.endsWith('.xlsx'));
  const carta = suyo.replace(PAPEL, 'Carta al banco');
  cpSync(join(cwd, suyo), join(cwd, carta));
  estado.entrega.push(carta);
  writeFileSync(join(cwd, '_control', 'corridas', hecha, 'estado.json'), JSON.stringify(estado));
  assert.equal(
    (await programaAparte('legajo.py', ['armar', '--json'], { cwd, entorno })).falla,
    null,
  );
  await darVuelta('ana');
  llevar();

  // Con la compu de Ana apagada, Julián lo revisa en esa copia y lo aprueba.
  const julian = await abrir('julian');
  await julian.dice('[data-clave="revisar"]', /Para revisar · 1.*Lo lleva otra compu/);
  await julian.pica('[data-clave="revisar"] button');
  await julian.dice('.de-otra-compu', /En la compu de Ana Solís/);
  await foto(julian, 'julian-lista');
  await julian.pica('.de-otra-compu .boton-acento', 'Revisar');
  for (const que of [
    'papel button',
    'papel [aria-label*=Carta]',
    'fuentes .sub-boton',
    'fuentes-filas button',
  ])
    await julian.pica(`#aprobar-${que}`);
  await julian.hasta(`document.querySelectorAll('#aprobar .llegada-abierta').length === 3`);
  await foto(julian, 'julian-hoja');
  const legajo = join(de('julian').equipo, 'Legajo 2026 (Varemo)', 'Por aprobar');
  assert.ok(julian.abiertos().every(ruta => ruta.startsWith(legajo)));
  // Contra sí mismo no difiere en nada.
  const contraSi = await julian.ver<object>(`varemo.visor().then(({ trabajo, equipo }) => {
    const [{ compu: uno }] = equipo.espera.compus;
    return varemo.cuantoDifieren({ rubro: '500', papel: '${PAPEL}', uno, otro: uno }, trabajo);
  })`);
  assert.deepEqual(contraSi, { cifras: 0, iguales: true });
  // Lo que apenas salió no toma clics.
  await julian.ver('new Promise(listo => setTimeout(listo, 800))');
  await julian.pica('#aprobar-boton');
  await julian.dice('.de-otra-compu', /Lo aprobaste: se aplica al llegar a la compu de Ana Solís/);
  await foto(julian, 'julian-aprobado');
  llevar();

  // Al prenderla queda aprobado ahí, con el nombre de Julián, y él lo ve.
  ana = await abrir('ana');
  await hastaQue(() => leer('ana', 'avance.json').includes('"revisado"'), 'no se aplicó');
  assert.match(leer('ana', 'avance.json'), /Revisado y aprobado por Julián Ortega/);
  await foto(ana, 'ana-aprobado');
  const viaja = setInterval(llevar, 2000);
  t.after(() => clearInterval(viaja));
  await julian.hasta(`document.querySelector('#lista-revisar').hidden`);
  await julian.pica('#visor-rubros .plegable-boton');
  await julian.pica('[data-rubro="500"] > button');
  await julian.dice('#papeles-filas', /Lo aprobó Julián Ortega/);
  await foto(julian, 'julian-final');

  // Si alguien lo cambia después, él lo revisa otra vez, y de esa versión todavía no ha abierto nada.
  const { corrida } = JSON.parse(leer('ana', 'avance.json')).ejercicios['2026'].papeles[0];
  const { entrega } = JSON.parse(leer('ana', `corridas/${corrida}/estado.json`));
  const cambiar = `
import sys
from openpyxl import load_workbook
libro = load_workbook(sys.argv[1])
libro.worksheets[0]["B30"] = "Otra cosa"
libro.save(sys.argv[1])`;
  const libro = entrega.find((ruta: string) => ruta.endsWith('.xlsx'));
  assert.equal(python(['-c', cambiar, join(de('ana').trabajo, libro)]).salida, '');
  await julian.dice('[data-clave="revisar"]', /Para revisar · 1/);
  await julian.pica('[data-clave="revisar"] button');
  await julian.pica('.de-otra-compu .boton-acento', 'Revisar');
  await julian.dice('#aprobar-papel', /Cambió después de que Julián Ortega lo aprobó/);
  assert.equal(
    await julian.ver(`document.querySelectorAll('#aprobar .llegada-abierta').length`),
    0,
  );
});
