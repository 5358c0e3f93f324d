import assert from 'node:assert/strict';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { programa, python } from '../plugin/de-prueba.ts';
import { leerConfig } from './cimientos/nube/principal/config.ts';
import { baja } from './cimientos/nube/principal/cuenta.ts';
import { compusDelEquipo, hastaQue } from './equipo/de-prueba.ts';

const PAPEL = 'Conciliación bancaria';
const CAMBIO = 'Agregar la cuenta en dólares, que tiene saldo';
const NUEVO = 'Un traspaso entre cuentas propias sin su póliza';

/** Lo que ya llevaba esa auditoría, con su alta como está y sin nada aprobado. */
const INVENTAR = `
import sys
from pathlib import Path
from distancia.copias.inventadas import dejar
trabajo = Path(sys.argv[1])
alta, avance = (trabajo / "_control" / f"{cual}.json" for cual in ("alta", "avance"))
suya = alta.read_bytes()
dejar(trabajo, "", "2026")
alta.write_bytes(suya)
avance.write_text(avance.read_text("utf-8").replace('"revisado"', '"listo"').replace('"aprobacion"', '"_"'), "utf-8")`;

const ARRIBA = `import docx, sys
print(docx.Document(sys.argv[1]).sections[0].header.paragraphs[0].text)`;

/** Lo que apenas salió no toma clics. */
const listo = () => new Promise(ya => setTimeout(ya, 800));

// Dos compus de verdad, en dos ciudades, y la nube suplente. Ana lleva la auditoría; Julián, el socio, no la tiene.
test('el socio sigue desde su compu la auditoría que lleva otra, hasta que le quitan el acceso', async t => {
  const { abrir, abrirSinElla, de, foto, leer, mandarSuCopia, nube } = await compusDelEquipo(t, {
    ana: 'encargada',
  });
  const { trabajo } = de('ana');
  await mandarSuCopia('ana', INVENTAR);

  // Quien no lleva ninguna en su compu entra directo a las del despacho.
  const { app: julian, casa } = await abrirSinElla('julian', 'socio');
  await julian.dice('.fila-despacho', /Añil.*La lleva la compu de Ana Solís/);
  await foto(julian, 'julian-despacho');

  // Las fechas de todas están arriba, y se las lleva a su calendario.
  await julian.pica('#despacho-agenda .plegable-boton');
  julian.escogera(casa);
  await listo();
  await julian.pica('#agenda-ics');
  await julian.dice('#agenda-ics-mensaje', /^Listo: \d+ fechas/);
  await foto(julian, 'julian-agenda');
  const fechas = readFileSync(join(casa, 'Agenda de auditorías.ics'), 'utf8');
  assert.match(fechas, /SUMMARY:.*Añil.*: El informe/);
  await julian.pica('#despacho-agenda .plegable-boton');
  await julian.pica('.fila-despacho');
  await julian.dice('#solo-ver-texto', /La lleva la compu de Ana Solís/);
  await foto(julian, 'julian-copia');

  // El que se entregó como nota lo lee ahí mismo, y se lo lleva en Word.
  await julian.pica('#lista-revisar .plegable-boton');
  await julian.pica('#revisar-filas button', 'Leer');
  julian.escogera(casa);
  await listo();
  await julian.pica('#nota-word');
  await julian.dice('#nota-mensaje', /./);
  // Impresa, sólo arriba dice de qué cliente es.
  const { salida: arriba } = python(['-c', ARRIBA, join(casa, 'Arqueo de caja.docx')]);
  assert.equal(arriba.trim(), 'Comercial del Añil, S.A. de C.V. · Ejercicio 2026');
  await julian.tecla('Escape');

  // Le pide un papel, y le llega al prender Ana la suya.
  await julian.pica('#revisar-filas button', 'Abrir');
  await julian.pica('#revisar-filas .boton-acento', 'Pedirla');
  await julian.dice('#revisar-filas', /Pedido/);
  const ana = await abrir('ana');
  // Lo de su semana sale de su propia auditoría, y de ahí regresa a ella.
  await ana.pica('#del-despacho');
  await ana.pica('[data-seccion-semana="firma"] > .fila-cabeza', 'Lo que revisas y apruebas');
  await ana.dice('[data-seccion-semana="firma"] .semana-fila', /Añil.*para revisar y aprobar/);
  await foto(ana, 'ana-semana');
  await ana.pica('[data-seccion-semana="firma"] .semana-fila > button');
  await ana.dice('#visor-titulo', /Añil/);
  await julian.pica('#revisar-filas button', 'Abrir la copia');
  await foto(julian, 'julian-llego');
  await julian.pica('#copia-papel-abrir');
  // En su renglón, que es el primero: el de la nota ya leída lo dice desde antes.
  await julian.dice('#revisar-filas > *', /Revisar/);
  assert.equal(readFileSync(julian.abiertos().at(-1)!, 'utf8'), PAPEL);

  // Lo aprueba, y al que sigue le pide un cambio.
  await julian.pica('#revisar-filas button', 'Revisar');
  await listo();
  // Ya lo abrió: no se le pregunta si lo revisó.
  await julian.pica('#aprobar-boton', 'Aprobar a distancia');
  await julian.pica('#aprobar-siguiente', 'Pedir el siguiente');
  await foto(julian, 'julian-aprobo');
  await julian.pica('#aprobar-siguiente', 'Revisar el siguiente');
  await listo();
  await julian.pica('#aprobar-cambio');
  await julian.escribe(CAMBIO);
  await foto(julian, 'julian-cambio');
  await julian.pica('#aprobar-boton', 'Mandar el cambio');
  await julian.dice('#aprobar-mensaje', /^Mandado/);
  await foto(julian, 'julian-mando');
  await julian.tecla('Escape');

  // Las dos quedan hechas en la compu que la lleva, con su nombre.
  await ana.pica('#lista-distancia .plegable-boton');
  await ana.dice('#lista-distancia', /AplicadaJulián Ortega aprobó “Conciliación bancaria”/);
  await ana.dice(
    '#lista-distancia',
    /Le llegóJulián Ortega pidió un cambio en “Revisión de bancos”/,
  );
  await foto(ana, 'ana-distancia');
  // A ella, la misma auditoría le sale de su compu, y de la agenda vuelve a ella.
  await ana.pica('#del-despacho');
  await ana.pica('#despacho-agenda .plegable-boton');
  // Lo que va llegando de las demás compus puede pasarla a otro grupo, que está cerrado.
  await ana.hasta(`(() => {
    const abrir = [...document.querySelectorAll('.agenda-fila button')];
    document.querySelector('.agenda-grupo .fila-cabeza[aria-expanded="false"]')?.click();
    return abrir.some(uno => uno.checkVisibility());
  })()`);
  await foto(ana, 'ana-agenda');
  await ana.pica('.agenda-fila button', 'Abrir');
  await ana.dice('#visor-titulo', /Añil/);
  assert.match(leer('ana', 'avance.json'), /Revisado y aprobado por Julián Ortega/);
  assert.match(leer('ana', 'sellos.jsonl'), /"decide": "aprobar", "quien": "Julián Ortega"/);
  assert.match(leer('ana', 'pendientes.json'), new RegExp(CAMBIO));

  // Lo que cambia allá se ve aquí, sin tocar nada.
  const pendiente = {
    titulo: NUEVO,
    observado: NUEVO,
    pregunta: '¿Está en otro mes?',
    recomendacion: 'Pedirla.',
    fundamento: { cita: 'NIA 500, párrafo 6', por_que: 'Falta su evidencia.', leido: 'NIA 500' },
  };
  const { falla } = programa('pendientes.py', ['nuevo', '--desde', '-'], {
    cwd: trabajo,
    entrada: pendiente,
  });
  assert.equal(falla, null);
  // El cambio que él pidió espera a Ana.
  await julian.dice('#visor', /Para decidir con “Así” · 5/);
  await julian.dice('#te-espera-filas', /Para revisar · 3/);
  await foto(julian, 'julian-al-dia');

  // Y quien las decidió lo sabe.
  await julian.pica('#del-despacho');
  await julian.dice('.fila-despacho', /3 para revisar/);
  await julian.pica('#despacho-decisiones .plegable-boton');
  await julian.dice('#decisiones-filas', /AplicadaAprobar “Conciliación bancaria”/);
  await foto(julian, 'julian-decisiones');

  // Le quitan el acceso: nada de esa auditoría se queda en su disco.
  const titular = await leerConfig(nube.config);
  assert.ok('ok' in (await baja(titular!, 'p1')));
  const vistas = join(casa, '.varemo', 'vistas');
  /** Mientras las cambian, la lista puede cortarse: todavía hay. */
  const quedan = () => {
    try {
      return readdirSync(vistas, { recursive: true }).map(String);
    } catch {
      return ['VISTA.json'];
    }
  };
  assert.ok(quedan().some(una => una.endsWith('VISTA.json')));
  await julian.pica('#del-despacho');
  await hastaQue(
    () => !quedan().some(una => /VISTA\.json|papeles.+/.test(una)),
    'la copia se quedó en su disco',
  );
  // Lo dice su panel: la lista del despacho ya no la ve, y pudo cerrarse antes de decirlo.
  await julian.dice('#aviso-sin-acceso', /Se quitó tu acceso/);
  await foto(julian, 'julian-sin-acceso');
});
