import assert from 'node:assert/strict';
import { existsSync, mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { programa, python } from '../plugin/de-prueba.ts';
import { ENTREGAR } from '../plugin/equipo/de-prueba.ts';
import { listaParaFechar } from '../plugin/firma/de-prueba.ts';
import { carpetaPasajera } from './cimientos/nucleo/principal/archivos.ts';
import { abrirAplicacion } from './de-prueba.ts';

test('una persona fecha el informe, cierra el legajo y se lo lleva en PDF', async t => {
  const casa = carpetaPasajera();
  const trabajo = join(casa, 'trabajo', 'Norte');
  const [cliente, equipo, datos, descargas] = [
    ...['cliente', 'equipo'].map(de => join(casa, 'carpetas', de)),
    ...['datos', 'descargas'].map(de => join(casa, de)),
  ] as [string, string, string, string];
  for (const carpeta of [cliente, equipo, datos, descargas])
    mkdirSync(carpeta, { recursive: true });
  const correr = (nombre: string, args: string[], cwd?: string) =>
    assert.equal(programa(nombre, args, { cwd }).falla, null, nombre);
  const alta = { empresa: 'Norte', ejercicio: '2025', cliente, equipo, trabajo };
  correr('alta.py', ['guardar', ...Object.entries(alta).flatMap(([c, v]) => [`--${c}`, v])]);
  assert.equal(python(['-c', ENTREGAR.replaceAll('"2026"', '"2025"'), trabajo]).salida, '');
  const quien = ['--quien', 'Ana'];
  const bancos = ['--rubro', '500', '--nombre', 'Bancos'];
  correr('avance.py', ['aprobar', ...bancos, ...quien, '--confirmado'], trabajo);
  // Su equipo ya declaró su independencia, y el informe está comprometido.
  for (const [cual, fecha] of [
    ['independencia', '2025-08-03'],
    ['informe', '2026-03-31'],
  ] as const)
    correr('calendario.py', ['anotar', '--cual', cual, '--fecha', fecha, ...quien], trabajo);
  listaParaFechar(trabajo, '2025');
  const registro = { actual: trabajo, recientes: [trabajo] };
  writeFileSync(join(datos, 'auditorias.json'), JSON.stringify(registro));

  const app = await abrirAplicacion(casa);
  t.after(app.cerrar);
  await app.seVe('#lista-calendario .plegable-boton');
  await app.ver(`localStorage.setItem('varemo-quien', 'Ana')`);
  await app.pica('#lista-calendario .plegable-boton');
  await app.seVe('#fechar-informe');
  await app.ver(`document.querySelector('#fechar-fecha').value = '2026-03-28'`);
  await app.pica('#fechar-informe [type="submit"]');
  // Un papel sigue sin aprobar y otro se aprobó hoy: se lee antes de anotarla, y otra vez antes de cerrar.
  await app.dice('#fechar-informe .pregunta-quita', /1 de los 3 papeles sigue sin aprobar/);
  await app.pica('#fechar-informe .pregunta-quita .boton-acento');
  await app.seVe('#cerrar-legajo');
  await app.pica('#cerrar-legajo [type="submit"]');
  await app.dice('#cerrar-legajo .pregunta-quita', /Lo que queda así: 1 de los 3 papeles/);
  await app.pica('#cerrar-legajo .pregunta-quita .peligro');
  await app.dice(
    '#legajo-mensaje',
    /^Cerrado y sellado: \d+ archivos\. Desde hoy nada se borra\.$/,
  );
  await app.dice('#archivadas-cuenta', /1 con su legajo cerrado/);
  // Lo demás del panel también lo sabe: de un legajo cerrado no se pide otro papel, ni se empieza a bajar o a contar; ni
  // se prepara la auditoría, ni se deciden sus visitas.
  await app.pica('[data-seccion="firmar"] .plegable-boton');
  await app.seVe('#firmar-resumen');
  await app.hasta(
    `!['#ahora-pide', '#lista-sat', '#lista-toma', '#cerrar-preparacion', '#firmar-visitas'].some(uno => document.querySelector(uno).checkVisibility())`,
  );
  assert.ok(existsSync(join(equipo, 'Legajo 2025 (Varemo)', 'Cierre del legajo.docx')));

  app.escogera(descargas);
  await app.pica('#legajo-pdf');
  await app.dice('#legajo-pdf-mensaje', /^Listo: \d+ páginas/);
  assert.deepEqual(readdirSync(descargas), ['Legajo 2025 de Norte.pdf']);
});
