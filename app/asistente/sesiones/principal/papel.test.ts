import assert from 'node:assert/strict';
import { mkdirSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { setTimeout as pausa } from 'node:timers/promises';
import { programa } from '../../../../plugin/de-prueba.ts';
import { abrirAplicacion, armarCasa, sistemaDePrueba } from './de-prueba.ts';

test('“Hazme el papel de bancos” acaba en un libro entregado, aunque se cierre la aplicación', async () => {
  const casa = await armarCasa();
  const en = (nombre: string) => join(casa.raiz, nombre);
  const [trabajo, cliente, equipo] = [en('Auditoría'), en('cliente'), en('equipo')];
  for (const carpeta of [cliente, equipo]) mkdirSync(carpeta);
  const alta = Object.entries({ empresa: 'Añil', ejercicio: '2026', cliente, equipo, trabajo });
  programa('alta.py', ['guardar', ...alta.flatMap(([campo, valor]) => [`--${campo}`, valor])]);
  programa('avance.py', ['alcance', '--desde', '-'], {
    cwd: trabajo,
    entrada: {
      rubros: [{ clave: '500', nombre: 'Bancos' }],
      papeles: [{ rubro: '500', nombre: 'Conciliación bancaria' }],
    },
  });
  const papel = () => programa('avance.py', ['ver'], { cwd: trabajo }).dicho.papeles[0];
  const deja = async (...estados: string[]) => {
    while (estados.includes(papel().estado)) await pausa(50);
  };

  const sistema = sistemaDePrueba(casa, { VAREMO_FILA: en('fila') });
  const { canales, sesiones, ver } = abrirAplicacion(casa, () => {}, {
    sistema,
    entorno: () => sistema.entorno,
  });
  ver(trabajo);
  await canales.abrirSesion();
  await canales.enviar('Hazme el papel de bancos');
  await deja('pendiente');
  await sesiones.cerrarSesiones({ detener: true });
  await deja('en_fila', 'elaborando');
  assert.equal(papel().estado, 'por_calificar', papel().nota);
  assert.deepEqual(readdirSync(join(trabajo, 'entregas/500 BANCOS/2026')).sort(), [
    'Conciliación bancaria (AGENTE).xlsx',
    'REVISION_Conciliación bancaria.md',
  ]);
});
