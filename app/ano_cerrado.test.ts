import assert from 'node:assert/strict';
import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { programa } from '../plugin/de-prueba.ts';
import { carpetaPasajera } from './cimientos/nucleo/principal/archivos.ts';
import { abrirAplicacion } from './de-prueba.ts';

// biome-ignore lint/suspicious/noExplicitAny: lo que dice cada registro lo sabe el plugin
type Registro = Record<string, any>;

/** Lo que de un año cerrado todavía se hace: leerlo, platicarlo, llevárselo, lo que se anota al acabar y la ficha. */
const SIGUEN = [
  'Abrir',
  'Revisar',
  'Platicarlo',
  'Copiar',
  'En Word',
  'Agregar a tu calendario',
  'Programa de trabajo',
  'El legajo en PDF',
  'Pedir un cambio',
  'Entendido',
  'Guardar las lecciones',
  'Anotar lo que contestó',
  'Descartarla',
  'Así',
  'Sí',
  'No',
  'Está bien',
  'Corregir',
  'Quitar',
];

const BOTONES = `[...document.querySelectorAll('#visor :is(.boton-vidrio, .boton-acento)')]
  .filter(b => b.checkVisibility() && !b.matches('[aria-expanded], .ver, .platicar-tarjeta, #te-espera *'))
  .map(b => b.textContent.trim())`;

// La de ejemplo trae de todo a medias. Quien sume un botón decide aquí si también va en un año que ya se cerró.
test('de un año con el legajo cerrado, con el siguiente ya abierto, nada ofrece lo que después se niega', async t => {
  const casa = carpetaPasajera();
  const base = join(casa, 'ejemplo');
  const { trabajo } = programa('auditoria_ejemplo.py', ['crear', '--base', base]).dicho as {
    trabajo: string;
  };
  const cambiar = (registro: string, cambio: (dato: Registro) => Registro) => {
    const archivo = join(trabajo, '_control', registro);
    writeFileSync(archivo, JSON.stringify(cambio(JSON.parse(readFileSync(archivo, 'utf8')))));
  };
  let ano = '';
  // Como una de verdad, con el siguiente año ya abierto.
  cambiar('alta.json', ({ ejemplo, prueba, ...alta }) => {
    const [[cual, suyo]] = Object.entries(alta.ejercicios) as [[string, object]];
    ano = cual;
    return { ...alta, ejercicios: { [ano]: suyo, [Number(ano) + 1]: suyo } };
  });
  cambiar('avance.json', avance => {
    const hoy = new Date().toISOString();
    const fechado = { fecha: hoy.slice(0, 10), quien: 'Ana', anotado: hoy };
    avance.ejercicios[ano].legajo = { fechado, cerrado: hoy, cerro: 'Ana' };
    return avance;
  });
  // Una carta que nunca se mandó.
  cambiar('confirmaciones.json', dato => ({ ...dato, confirmaciones: [] }));
  for (const carpeta of readdirSync(base)) rmSync(join(base, carpeta, '.varemo-ejemplo'));
  const datos = join(casa, 'datos');
  mkdirSync(datos);
  const registro = { actual: trabajo, recientes: [trabajo], ejercicios: { [trabajo]: ano } };
  writeFileSync(join(datos, 'auditorias.json'), JSON.stringify(registro));

  const { ver, hasta, seVe, pica, dice, cerrar } = await abrirAplicacion(casa);
  t.after(cerrar);
  await seVe('#aviso-legajo');
  // Hasta que ya se abrió todo lo que se abre. De los rubros, el que tiene más por hacer: cada uno cierra al otro.
  await hasta(`(() => {
    const cerradas = [...document.querySelectorAll('#visor [aria-expanded="false"]:not([data-ya], .rubro)')]
      .filter(uno => uno.checkVisibility());
    for (const uno of cerradas) {
      uno.dataset.ya = '';
      uno.click();
    }
    return cerradas.length === 0 && ['#lista-pendientes', '#lista-falta', '#lista-firmar', '#lista-cliente']
      .every(una => document.querySelector(una).checkVisibility());
  })()`);
  await pica('.rubro', 'Ingresos');
  await dice('#visor-rubros', /Asientos de diario/);
  const hay = new Set(await ver<string[]>(BOTONES));
  assert.ok(hay.has('Revisar') && hay.has('Descartarla'), [...hay].join());
  assert.deepEqual(
    [...hay].filter(uno => !SIGUEN.includes(uno)),
    [],
  );
});
