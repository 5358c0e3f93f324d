import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { AltaCheck } from '../../../cimientos/nucleo/comun/alta.ts';
import { ejercicioPropuesto } from '../../../cimientos/nucleo/comun/altas.ts';
import { pareceDeOtra } from './dueno.ts';
import { altaVacia, formulario } from './formulario.ts';
import { amigable, protegidaEnLaMac } from './lugares.ts';
import { type PorContestar, resumen, sePuedeGuardar } from './resumen.ts';

test('el año que se propone es el que acaba de cerrar, hasta junio', () => {
  assert.equal(ejercicioPropuesto(new Date(2027, 5, 30)), '2026');
  assert.equal(ejercicioPropuesto(new Date(2027, 6, 1)), '2027');
});

test('otra empresa nunca entra a la carpeta de trabajo de la que se iba a seguir', () => {
  const fija = { trabajo: '/casa/Varemo/ACME', empresa: 'ACME, S.A.' };
  const trabajo = (empresa: string, mas = {}, mudando = false) =>
    formulario({ ...altaVacia(), fija, empresa, ...mas }, { mudando }).trabajo;
  assert.equal(trabajo('ACME SA'), fija.trabajo);
  assert.equal(trabajo('Beta'), null);
  assert.equal(trabajo('Beta', { base: '/otro/' }), '/otro/Beta');
  assert.equal(trabajo('Beta S.A.', { base: 'D:\\Varemo\\' }), 'D:\\Varemo\\Beta S.A');
  assert.equal(trabajo('', { base: '/otro' }), null);
  assert.equal(trabajo('Otro nombre', {}, true), fija.trabajo);
});

test('al unirse a una del despacho no se manda quién auditó el año anterior', () => {
  const union = {
    huella: 'a1',
    ejercicio: '2026',
    nombre: 'ACME',
    identidad: 'ACME',
    carpetas: [],
    personas: ['Ana'],
  };
  const una = { ...altaVacia(), anterior: 'nadie' as const };
  assert.equal(formulario(una, { quien: 'Ana' }).quien, 'Ana');
  const { personas: _, ...suya } = union;
  const unida = formulario({ ...una, union });
  assert.deepEqual([unida.union, 'anterior' in unida], [suya, false]);
});

test('una carpeta se nombra por su lugar en palabras, nunca por su ruta', () => {
  const casos = {
    '/Users/ana/Downloads/Cliente 2026': 'Inicio › Descargas | Cliente 2026',
    'C:\\Users\\ana\\OneDrive - Mi Despacho\\Clientes\\ACME': 'OneDrive › Clientes | ACME',
    '/Users/ana/Library/CloudStorage/OneDrive-Despacho/a/b/c/X': 'OneDrive › a › b › c | X',
    '/Users/ana/Library/CloudStorage/OneDrive-Despacho/a/b/c/d/X': 'OneDrive › … › c › d | X',
    '/Users/ana/Library/CloudStorage/GoogleDrive-a@b.c/X': 'Google Drive | X',
    '/Users/ana/Library/Mobile Documents/com~apple~CloudDocs/X': 'iCloud Drive | X',
    '\\\\wsl.localhost\\Ubuntu\\home\\ana\\X': 'Linux | X',
    'D:\\Auditorías\\X\\': 'D: › Auditorías | X',
    '/Volumes/USB/X': 'Volumes › USB | X',
  };
  for (const [ruta, dicho] of Object.entries(casos)) {
    const { nombre, lugar } = amigable(ruta);
    assert.equal(`${lugar} | ${nombre}`, dicho);
  }
  assert.equal(protegidaEnLaMac('/Users/ana/Documents/Clientes/X'), 'Documentos');
  assert.equal(protegidaEnLaMac('/Users/ana/Varemo'), null);
});

test('las facturas dicen si la carpeta es de otra empresa', () => {
  const de = { sabe: true, total: 40, de: 38, nombre: 'Comercial Muestra del Sur SA de CV' };
  assert.equal(pareceDeOtra('Comercial Muestra, S.A. de C.V.', de), null);
  assert.equal(pareceDeOtra('COMERCIAL MUÉSTRA', de), null);
  assert.equal(pareceDeOtra('Cía. Comercial Muestra', de), null);
  assert.equal(pareceDeOtra('Muestra del Sur SPR de RL', de), null);
  assert.equal(pareceDeOtra('Añil, S.A. de C.V.', de)?.de, 38);
  assert.equal(pareceDeOtra('Inmobiliaria Muestra del Sur', de)?.de, 38);
  for (const [empresa, dueno] of [
    ['', de],
    ['S.A. de C.V.', de],
    ['Añil', { ...de, sabe: false }],
    ['Añil', null],
  ] as const)
    assert.equal(pareceDeOtra(empresa, dueno), null);
});

test('el pie dice lo que falta, y sólo se continúa con todo contestado', () => {
  const base: AltaCheck = {
    datos: {
      empresa: 'ACME',
      ejercicio: '2026',
      trabajo: '/t',
      cliente: null,
      equipo: null,
      legajo: null,
    },
    errores: {},
    avisos: {},
    faltan: [],
    listo: false,
    sin_permiso: [],
  };
  const nada = { union: null, parecida: false, ajena: false };
  const lista = { ...base, listo: true };
  const casos = [
    [
      { ...base, faltan: ['empresa', 'cliente', 'equipo', 'trabajo'] },
      {},
      'Falta el nombre de la empresa, la carpeta del cliente y la de tu equipo',
    ],
    [{ ...base, faltan: ['equipo'] }, {}, 'Falta la de tu equipo'],
    [{ ...base, errores: { cliente: 'x' } }, { ajena: true }, 'Revisa lo marcado en rojo'],
    [lista, { ajena: true }, 'Contesta si la carpeta del cliente es de esta empresa'],
    [lista, { parecida: true, ajena: true }, 'Contesta si es la misma auditoría'],
    [lista, { union: 'buscando' }, 'Revisando su carpeta del equipo…'],
    [lista, { union: 'otra_carpeta' }, 'Elige su carpeta del equipo'],
    [lista, { union: 'ok' }, 'Todo listo · ACME 2026'],
    [lista, { sinSuLegajo: true }, 'Todo listo, sin el legajo del año anterior'],
    [null, {}, 'No se pudo revisar el alta: falta Python en esta compu.'],
    [null, { enLinux: true }, 'No se pudo revisar el alta: Linux todavía no contesta.'],
  ] as [AltaCheck | null, Partial<PorContestar>, string][];
  for (const [revision, espera, dicho] of casos) {
    assert.equal(resumen(revision, { ...nada, ...espera }), dicho);
    assert.equal(sePuedeGuardar(revision, { ...nada, ...espera }), dicho.startsWith('Todo listo'));
  }
});
