import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { programa as correr, pythonAparte } from '../../../../plugin/de-prueba.ts';
import { abrirTodo } from '../../../casa/renderer/de-prueba.ts';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { RAIZ } from '../../../cimientos/nucleo/principal/lugares.ts';
import { crearRegistro } from '../../../cimientos/nucleo/principal/registro.ts';
import type { Avance } from '../../../cimientos/panel/comun/avance.ts';
import { delEjercicio } from '../../../cimientos/panel/principal/avance.ts';
import { crearAbrirPapeles } from '../../lista/principal/abrir.ts';
import { crearRevision } from '../principal/crear.ts';

// La auditoría de ejemplo, con los programas de verdad: sólo se anota lo que se abriría en la compu.
test('con el ratón y el teclado: se abre un papel y su fuente, se aprueba, y queda en su registro y en el panel', async t => {
  const { trabajo } = correr('auditoria_ejemplo.py', ['crear', '--base', carpetaPasajera()]).dicho;
  const leer = (nombre: string) => readFileSync(join(trabajo, '_control', nombre), 'utf8');
  const aprobaciones = () => leer('aprobaciones.jsonl').trim().split('\n');
  const ejercicio = Object.keys(JSON.parse(leer('avance.json')).ejercicios).at(-1)!;
  const avance = (): Avance => delEjercicio(JSON.parse(leer('avance.json')), ejercicio)!;
  const eraAntes = aprobaciones();

  const abiertos: string[] = [];
  let muere: 'antes' | 'después' | null = null;
  const piezas = {
    conocida: (una: unknown) => una === trabajo,
    alCambiar: () => {},
    alAprobar: () => {},
    quienFirma: async () => ({ yo: { sinNube: true }, vez: 'v', presentacion: '' }),
    puerta,
    registro: crearRegistro({ datos: trabajo, linux: { activo: () => false } as never }),
    abrir: async (ruta: string) => {
      abiertos.push(ruta.split('/').at(-1)!);
      return { ok: true };
    },
    async programa(
      nombre: string,
      args: string[],
      { cwd, entrada }: { cwd: string; entrada?: string },
    ) {
      const cae = args[0] === 'aprobar' ? muere : null;
      const hecho =
        cae !== 'antes' &&
        (await pythonAparte([join(RAIZ, 'plugin/programas', nombre), ...args], {
          cwd,
          ...(entrada && { entrada: JSON.parse(entrada) }),
        }));
      return cae || !hecho ? { codigo: -1, salida: '' } : hecho;
    },
  };
  const pagina = await abrirTodo(
    {
      ...crearAbrirPapeles(piezas as unknown as Parameters<typeof crearAbrirPapeles>[0]),
      ...crearRevision(piezas as unknown as Parameters<typeof crearRevision>[0]),
    },
    `import { recibirCambios } from './cimientos/panel/renderer/visor.ts'; window.llega = recibirCambios;`,
  );
  t.after(pagina.cerrar);
  const { ver, pica, hasta, ventana } = pagina;
  const alDia = () =>
    ver(
      `llega(${JSON.stringify({ trabajo, empresa: 'Añil', ejercicio, sinLeer: [], corridas: [], avance: avance() })})`,
    );
  await alDia();
  await pica('#lista-revisar .plegable-boton');
  await pagina.asienta();
  await pica('#revisar-filas [data-estado="listo"] .boton-acento');
  await hasta(`seVe('#aprobar')`);
  const [, nombre] = /“(.+)”/.exec(await ver<string>(`$('#aprobar-titulo').textContent`))!;
  await pagina.asienta();
  const abiertas = (n: number) =>
    hasta(`document.querySelectorAll('#aprobar .llegada-abierta').length === ${n}`);
  await pica('#aprobar-papel button');
  await abiertas(1);
  await pica('#aprobar-fuentes .sub-boton');
  await pica('#aprobar-fuentes-filas button');
  await abiertas(2);
  assert.equal(abiertos[0], `${nombre} (AGENTE).xlsx`);
  assert.equal(abiertos.length, 2);
  await pica('#aprobar-quien');
  await ventana.escribir('Ana López');
  // Recién abierta, la hoja no toma un clic que ya venía en camino.
  await pagina.asienta(800);

  // Lo que lo anota se muere antes de anotar: sigue por aprobar, y se dice.
  muere = 'antes';
  await pica('#aprobar-boton');
  await hasta(`/No se pudo anotar/.test($('#aprobar-aviso').textContent)`);
  assert.deepEqual(aprobaciones(), eraAntes);
  // Se muere cuando ya lo anotó: está aprobado, y también se dice.
  muere = 'después';
  // El teclado sigue en el botón que esperó su respuesta.
  await ventana.tecla('Enter');
  await hasta(`/^Aprobaste/.test($('#aprobar-titulo').textContent)`);
  const [nueva, ...otras] = aprobaciones().slice(eraAntes.length);
  assert.deepEqual(otras, []);
  const { quien, papel, huella } = JSON.parse(nueva!);
  assert.deepEqual([quien, papel, huella.length], ['Ana López', nombre, 64]);

  await alDia();
  const suyo = avance().papeles.find(uno => uno.nombre === nombre)!;
  assert.match(suyo.nota!, /^Revisado y aprobado por Ana López el /);
  await pica('#aprobar-acabar');
  await pagina.asienta();
  const siguen = await ver<string[]>(`textos('#revisar-filas .nombre-papel')`);
  assert.ok(!siguen.includes(nombre!));
  assert.equal(
    await ver(`$('#revisados-cuenta').textContent`),
    `${eraAntes.length + 1} aprobados por el equipo`,
  );
});
