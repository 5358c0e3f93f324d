import assert from 'node:assert/strict';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { python } from '../plugin/de-prueba.ts';
import { carpetaPasajera } from './cimientos/nucleo/principal/archivos.ts';
import { abrirAplicacion, darDeAlta, irAlAlta, REVISAR } from './de-prueba.ts';

const ANO = new Date().getFullYear() - 1;
const SI = '.pregunta-quita .hoja-acciones > :last-child';
/** Alguien le agrega algo al papel en su programa. */
const CAMBIAR = `
import sys
from pathlib import Path
import openpyxl
[suyo] = [una for una in Path(sys.argv[1]).rglob("entregas/**/*Saldos iniciales*.xlsx") if "antes" not in una.parts]
libro = openpyxl.load_workbook(suyo)
libro.active["H30"] = "Lo platiqué con el contador"
libro.save(suyo)`;

// Como la abre `npm start` en una compu vacía: sin despacho y con el asistente suplente, que tiene que saber todo lo que el
// informe espera de él. Lo que se escribe es lo que la aplicación pide con palabras.
test('sin despacho ni Claude Code también se llega a un informe fechado', async t => {
  const casa = carpetaPasajera();
  const app = await abrirAplicacion(casa, {
    VAREMO_NUBE_URL: 'http://127.0.0.1:9/',
    VAREMO_SUPLENTE_RITMO: '0',
  });
  t.after(app.cerrar);
  const { hasta, dice, pica, escribe, tecla } = app;
  const yQueSi = async (donde: string, boton: string) => {
    await pica(`${donde} button`, boton);
    await pica(`${donde} ${SI}`);
  };
  const conArchivo = async (boton: string) => {
    const suyo = join(casa, `${boton}.txt`);
    writeFileSync(suyo, 'De acuerdo.');
    app.escogera(suyo);
    await yQueSi('#lista-calendario', boton);
  };
  const abrir = (seccion: string) => pica(`${seccion} .plegable-boton`);
  const yaNoDetiene = (que: RegExp) =>
    hasta(`!${que}.test(document.querySelector('#firmar-mas').textContent)`);

  await irAlAlta(app);
  await darDeAlta(app, casa, { ejercicio: ANO });
  await yQueSi('#visor-preparar', 'Preparar la auditoría');
  // Quién auditó el año anterior no se dijo al darla de alta.
  await pica('#chat button', 'Contestar');
  await escribe('Nadie');
  await tecla('Enter');
  await pica('#chat [placeholder="Tu nombre"]');
  await escribe('Eva Luna');
  await tecla('Enter');
  await dice('#chat', /No lo auditó nadie/);
  for (const _ of ['la materialidad', 'las visitas', 'las cajas', 'quién auditó'])
    await yQueSi('#chat', 'Así');
  await yQueSi('#chat', 'Sí');

  const hacerYAprobar = async (papel: string, cambiarlo?: () => void) => {
    await yQueSi('#papeles-filas', 'Hacer');
    await pica('#te-espera [data-clave="revisar"] button');
    cambiarlo?.();
    await pica(REVISAR);
    if (cambiarlo) {
      await dice('#chat', /Di por bueno lo que le cambiaron/);
      await tecla('Escape');
      await pica(REVISAR);
    }
    await dice('#aprobar-titulo', new RegExp(papel));
    await pica('#aprobar-papel button');
    await pica('#aprobar-fuentes .sub-boton');
    await pica('#aprobar-fuentes-filas button');
    await hasta(`document.querySelectorAll('#aprobar .llegada-abierta').length === 2`);
    await pica('#aprobar-boton');
    await dice('#papeles-filas', new RegExp(`${papel}Revisado`));
  };
  await abrir('#visor-rubros');
  await pica('#visor-rubros .rubro', 'Generales');
  await hacerYAprobar('Saldos iniciales', () =>
    assert.equal(python(['-c', CAMBIAR, casa]).salida, ''),
  );
  // Lo que concluye.
  await yQueSi('#chat', 'Así');

  // Nadie ha dicho quién firma, y de eso depende lo demás.
  await pica('#te-espera [data-clave="firmar"] button');
  await yQueSi('#firmar-mas', 'La firmo yo');
  await pica('#te-espera [data-clave="calidad"] button');
  await pica('#lista-calidad button', 'Decidir');
  await pica('#lista-calidad [data-valor="no"]');
  await pica('#lista-calidad textarea');
  await escribe('Es chica y nada la pide');
  await pica('#lista-calidad button', 'Guardar la decisión');
  await pica('#firmar-mas button', 'Ver el calendario');
  await conArchivo('Anotar las declaraciones');
  await yaNoDetiene(/su independencia/);
  await conArchivo('Ya la firmó');
  await yaNoDetiene(/la carta de encargo/);

  await abrir('#lista-visitas');
  await pica('#abrir-final');
  await pica('#visita-si');
  await hacerYAprobar('Hechos posteriores');
  await pica('#lista-calendario [aria-label="Platicarlo: El informe"]');
  await escribe('El 15 de marzo');
  await tecla('Enter');
  await dice('#chat', /Se anota:.*15 de marzo/s);
  await yQueSi('#chat', 'Así');
  await pica('#te-espera [data-clave="equipoCalidad"] button');
  await pica('#lista-calidad button', 'Confirmarlo');
  await escribe('Los conozco y alcanza el tiempo');
  await pica('#lista-calidad .pregunta-quita .boton-acento');
  await pica('#fechar-informe .campo-fecha');
  await pica('#fechar-informe button', 'Hoy');
  await pica('#fechar-anotar');
  await pica(`#fechar-informe ${SI}`);
  await dice('#cerrar-legajo', /El informe se fechó/);
});
