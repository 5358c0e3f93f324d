import assert from 'node:assert/strict';
import { test } from 'node:test';
import { esBlanco, faltaParaLeer, faltaSecundario, fondoDe, HOJA } from './botones_foto.ts';
import { malArmada, malDicho } from './lengua.ts';
import { puntosDobles } from './punto_doble.ts';

test('un punto doble se halla con su renglón, y el de una abreviatura no cuenta', () => {
  const casos: [string, string[]][] = [
    [
      'Dijo “se pagó el crédito vencido.”. Se vuelve a pedir mañana.',
      ['jo “se pagó el crédito vencido.”. Se vuelve'],
    ],
    ['Listo.. Ya quedó.', ['Listo.. Ya quedó.']],
    ['Abre “¿Mi compu sirve?”. Ahí se ve.', []],
    ['De “Servicios del Norte, S.A. de C.V.”. Ya quedó.', []],
    ['Es S.A. de C.V.. Ya quedó.', ['Es S.A. de C.V.. Ya quedó.']],
    ['Pagado a “Tienda J.”. Listo.', []],
    ['Espera... ya casi. Cuesta 1..2 horas.', []],
    ['Lo firmó “el Lic.”. Sí.', []],
    ['Dijo “de “Norte, S.A.”.”. Sí', ['Dijo “de “Norte, S.A.”.”. Sí']],
    ['Antes\nquedó “listo.”. Sí', ['quedó “listo.”. Sí']],
  ];
  for (const [texto, hallados] of casos) assert.deepEqual(puntosDobles(texto), hallados, texto);
});

test('lo que no es español, o no es para una persona, se halla en su frase', () => {
  const casos: [string, RegExp | null][] = [
    ['Se guardó. The file could not be found.', /en inglés: «The file/],
    ['Loading…', /en inglés/],
    ['Please try again', /en inglés/],
    ['Settings', /en inglés/],
    ['Upload file', /en inglés/],
    ['Cédula de bancos (pending review)', /en inglés/],
    ['Llegó 12/28/2026, 4:09:10 PM', /en inglés/],
    ['Ya has aprobado 3 y te falta 1, a las 4:09 p. m.', null],
    ['Abre “Terms of Service” en la página del banco.', null],
    ['“Puede editar” (“Can edit”), porque su compu escribe', null],
    ['Google Chrome, Microsoft Excel y WhatsApp', null],
    ['No, error de la nube: son 3 as.', null],
    ['Llegó el 2026-03-04 a tu correo', /la fecha 2026-03-04/],
    ['Desde 2026-03-04T10:00:00.000Z', /la fecha 2026-03-04T10:00:00.000Z/],
    ['La póliza 12-2026-03-04 y el folio 2026-03-04-A', null],
    ['Van NaN de 12', /“NaN”/],
    ['Es de [object Object]', /object/],
    ['Renata y Nancy', null],
  ];
  for (const [texto, mal] of casos) {
    const dice = malDicho(texto);
    if (mal) assert.match(dice ?? '', mal, texto);
    else assert.equal(dice, null, texto);
  }
});

test('una frase que se armó mal se halla por lo que le quedó', () => {
  const casos: [string, RegExp | null][] = [
    ['No se pudo abrir “”.', /vacío/],
    ['Lo tiene Laura Medina ().', /vacío/],
    ['Falta el papel de .', /espacio de más/],
    ['Falta **la balanza**', /sin pintar/],
    ['Falta {nombre}', /sin pintar/],
    ['Ventas &amp; compras', /sin pintar/],
    ['Ya quedó.Sigue el otro', /pegado/],
    ['Te los pregunta:2 detienen algo', /pegado/],
    ['Falta la la balanza', /dos veces/],
    ['Son 12.300000000000001 horas', /sin redondear/],
    ['Hay 1 papeles por hacer', /uno solo en plural/],
    ['Detiene 3 papel', /varios en singular/],
    ['Hay 1 papel, 2 pendientes y 11 días; faltan 2 de 1 mes', null],
    ['De S.A.P.I. de C.V., a las 8:00 a. m. (NIF C-1)… ¿Sí?', null],
    ['Con el permiso Files.Read.All: de ahí sale', null],
    ['La prueba 2 pendiente y la 1 aprobadas', null],
  ];
  for (const [frase, mal] of casos) {
    const dice = malArmada(frase);
    if (mal) assert.match(dice ?? '', mal, frase);
    else assert.equal(dice, null, frase);
  }
});

test('cada botón se mide por el color con que se ve en la hoja de su tema', () => {
  const tinte = (color: string) => `linear-gradient(${color}, ${color})`;
  const casos: [keyof typeof HOJA, string, string, boolean, string | null][] = [
    ['clara', 'rgba(255, 255, 255, 0.8)', tinte('rgba(53, 99, 240, 0.12)'), false, null],
    ['oscura', 'rgba(16, 18, 30, 0.55)', tinte('rgba(150, 175, 255, 0.17)'), false, null],
    ['clara', 'rgba(255, 255, 255, 0.8)', tinte('rgba(232, 72, 60, 0.13)'), true, null],
    ['clara', 'rgba(0, 0, 0, 0)', 'none', false, 'un botón blanco o sin su azul bajito'],
    ['clara', 'rgb(255, 255, 255)', 'none', false, 'un botón blanco o sin su azul bajito'],
    ['clara', 'rgba(53, 99, 240, 0.12)', 'none', true, 'lo que quita, sin su rojo bajito'],
    ['oscura', 'rgba(16, 18, 30, 0.74)', tinte('rgba(255, 110, 100, 0.2)'), true, null],
    ['oscura', 'rgb(255, 255, 255)', 'none', true, 'lo que quita, sin su rojo bajito'],
  ];
  for (const [hoja, fondo, imagen, quita, falta] of casos)
    assert.equal(
      faltaSecundario(fondoDe(fondo, imagen, HOJA[hoja]), HOJA[hoja], quita),
      falta,
      `${fondo} ${imagen}`,
    );
  assert.ok(esBlanco(fondoDe('rgb(255 255 255 / 0.9)', 'none', HOJA.clara)));
  assert.ok(!esBlanco(fondoDe('rgba(53, 99, 240, 0.3)', 'none', HOJA.clara)));
});

test('lo que es para leer no parece botón', () => {
  const discreto = {
    backgroundColor: 'rgba(0, 0, 0, 0.04)',
    backgroundImage: 'none',
    borderTopColor: 'rgb(0, 0, 0)',
    borderTopWidth: '0px',
    borderTopStyle: 'none',
    boxShadow: 'none',
    color: 'rgb(29, 78, 216)',
  };
  assert.equal(faltaParaLeer(discreto), null);
  const casos: [Partial<typeof discreto>, RegExp][] = [
    [{ backgroundColor: 'rgba(0, 0, 0, 0.05)' }, /con fondo/],
    [{ borderTopWidth: '1px', borderTopStyle: 'solid' }, /con contorno/],
    [{ boxShadow: 'rgb(0, 0, 0) 0px 0px 0px 1px inset' }, /con contorno/],
    [{ color: 'rgb(90, 90, 90)' }, /letra azul/],
  ];
  for (const [cambio, falta] of casos)
    assert.match(faltaParaLeer({ ...discreto, ...cambio })!, falta);
});
