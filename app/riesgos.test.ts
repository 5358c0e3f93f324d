import assert from 'node:assert/strict';
import { mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { programa } from '../plugin/de-prueba.ts';
import { carpetaPasajera } from './cimientos/nucleo/principal/archivos.ts';
import { abrirAplicacion } from './de-prueba.ts';

test('en la auditoría de ejemplo se concluye un riesgo, se descarta lo que propone una póliza y se lleva a Word', async t => {
  const casa = carpetaPasajera();
  const { trabajo } = programa('auditoria_ejemplo.py', ['crear', '--base', casa]).dicho;
  mkdirSync(join(casa, 'datos'));
  const registro = { actual: trabajo, recientes: [trabajo] };
  writeFileSync(join(casa, 'datos', 'auditorias.json'), JSON.stringify(registro));
  const app = await abrirAplicacion(casa);
  t.after(app.cerrar);
  const { dice, pica, escribe, ver, hasta } = app;
  const guardar = async (nombre: string) => {
    if (process.env.FOTOS) writeFileSync(join(process.env.FOTOS, nombre), await app.foto());
  };
  const conNombre = async (caja: string) => {
    if (await ver(`!document.querySelector('${caja} input').hidden`)) {
      await pica(`${caja} input`);
      await escribe('Ana Solís');
    }
  };

  await pica('[data-seccion="firmar"] .plegable-boton');
  await dice('#firmar-resumen', /cuentas importantes/);
  await dice('#riesgos-cifras', /1 sin conclusión/);
  await guardar('evidencia.png');
  await pica('#riesgos-filas .boton-acento', 'Escribir la conclusión');
  // Caben varias frases desde antes de escribir.
  await hasta(`document.querySelector('.semaforo-concluir textarea').offsetHeight > 80`);
  await escribe('El IVA pagado es el que sale de los libros, mes por mes.');
  await conNombre('.semaforo-concluir');
  await pica('.semaforo-concluir .boton-acento');
  await dice('#riesgos-cifras', /2 concluidos/);
  await hasta(`!/sin conclusión/.test(document.querySelector('#riesgos-cifras').textContent)`);

  await pica('#indicios-filas .peligro', 'Descartar');
  await escribe('Es la estimación del corte, que ya se revisa en su papel.');
  await conNombre('.indicio-pregunta');
  await pica('.indicio-pregunta .peligro');
  await dice('#indicios-filas', /Descartado/);
  await guardar('polizas.png');

  const salida = join(casa, 'salida');
  mkdirSync(salida);
  app.escogera(salida);
  await pica('#riesgos-word');
  await dice('#riesgos-mensaje', /Guardado en Word/);
  await pica('#firmar-word');
  await dice('#firmar-mensaje', /Guardado en Word/);
  assert.match(
    readdirSync(salida).sort().join(),
    /^El año cubierto - .+, \d{4} \(.*\)\.docx,Los riesgos y lo que les respondió - .+\.docx$/,
  );
});
