import assert from 'node:assert/strict';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { programa } from '../plugin/de-prueba.ts';
import { delEjemplo } from '../suplentes/sat/ejemplo.ts';
import { hacerEFirma } from '../suplentes/sat/firma.ts';
import { abrirSat } from '../suplentes/sat/servidor.ts';
import { carpetaPasajera } from './cimientos/nucleo/principal/archivos.ts';
import { abrirAplicacion } from './de-prueba.ts';

// Todo es de verdad menos el SAT, que contesta desde esta compu.
test('lo del SAT de la auditoría de ejemplo llega, se compara y deja su pendiente para el socio', async t => {
  const casa = carpetaPasajera();
  const suyo = delEjemplo();
  const sat = await abrirSat(suyo);
  t.after(sat.cerrar);
  process.env.VAREMO_SAT_URL = sat.direccion;
  const firma = hacerEFirma(join(casa, 'e.firma'), suyo.rfc);
  const { trabajo } = programa('auditoria_ejemplo.py', ['crear', '--base', casa]).dicho;
  mkdirSync(join(casa, 'datos'));
  const registro = { actual: trabajo, recientes: [trabajo] };
  writeFileSync(join(casa, 'datos', 'auditorias.json'), JSON.stringify(registro));

  const app = await abrirAplicacion(casa);
  t.after(app.cerrar);
  const { hasta, pica, escribe, ver } = app;
  const dice = (cual: string, que: RegExp) =>
    hasta(`${que}.test(document.querySelector('${cual}')?.textContent)`);
  const guardar = async (nombre: string) => {
    if (process.env.FOTOS) writeFileSync(join(process.env.FOTOS, nombre), await app.foto());
  };

  await dice('#cuenta-sat', /Sin bajar/);
  await pica('[data-seccion="sat"] .plegable-boton');
  await pica('#sat-abrir');
  for (const cual of ['cer', 'key'] as const) {
    app.escogera(firma[cual]);
    await pica(`.sat-archivo:nth-of-type(${cual === 'cer' ? 1 : 2}) button`);
    await dice('#sat-cuerpo', new RegExp(`${suyo.rfc}\\.${cual}`));
  }
  await pica('#sat-contrasena');
  await escribe(firma.contrasena);
  await pica('#sat-cuerpo .boton-acento');
  await pica('#sat-cuerpo .pregunta-quita .boton-acento');
  await dice('#sat-cuerpo', /Van \d+ de \d+ partes/);
  await guardar('bajando.png');
  await dice('#sat-cuerpo', /Listo: .* se comparó con las facturas/);
  await dice('#cuenta-sat', /1 en la lista del 69-B/);
  await guardar('listo.png');

  const pruebas = await ver<string[]>(
    `[...document.querySelectorAll('.sat-prueba:not(.sat-69b) .chip')].map(e => e.textContent)`,
  );
  assert.match(pruebas.join(' | '), /^\d+ · \$[\d,.]+ \| 1 · .* \| 1 · .* \| 1 · /);
  await dice('.sat-69b', /Fletes Imaginados del Bajío.*Definitivo/);
  const { pendientes } = JSON.parse(
    readFileSync(join(trabajo, '_control', 'pendientes.json'), 'utf8'),
  );
  assert.equal(pendientes.at(-1).a_quien, 'el socio que firma');
  assert.match(pendientes.at(-1).titulo, /69-B: Fletes Imaginados/);
});
