import assert from 'node:assert/strict';
import test from 'node:test';
import type { ClaudeCodeStatus } from '../../../asistente/sesiones/comun/cuenta_lista.ts';
import type { PrimerPaso } from '../../guia/comun/estado.ts';
import { destino, type LoQueSeSabe } from './destino.ts';

const cuenta = (plan: string, conectado = true): ClaudeCodeStatus => ({
  instalado: true,
  version: '2',
  metodo: 'claude.ai',
  cuenta: 'org-1',
  plan,
  conectado,
});
const ABIERTA = { sale: true, completo: false, aviso: null };
const DEJADA = { ...ABIERTA, aviso: { texto: 'Primeros pasos · 1 de 4', detalle: '' } };
const SALTADA: PrimerPaso = {
  id: 'cuenta',
  titulo: '',
  texto: '',
  boton: null,
  estado: 'saltado',
  actual: false,
};
const SIN_ELLA = { sale: false, completo: true, aviso: null, pasos: [SALTADA] };
const privacidad = { 'org-1': { confirmado: '2026-11-08T18:00:00Z', plan: 'max' } };

test('por dónde se entra', () => {
  const casos: [string, LoQueSeSabe, string][] = [
    ['una compu nueva, se sepa lo que se sepa', { yaVio: false, e: cuenta('team') }, 'bienvenida'],
    ['sin Linux, antes que la cuenta', { linuxFalta: true, e: cuenta('team') }, 'linux'],
    ['sin Linux, con los pasos abiertos', { linuxFalta: true, guia: ABIERTA }, 'guia'],
    ['le quitaron el acceso', { sinAcceso: true, guia: ABIERTA }, 'dejada'],
    ['una cuenta de empresa', { e: cuenta('team') }, 'panel'],
    ['lista, con pasos por hacer', { e: cuenta('team'), guia: ABIERTA }, 'guia'],
    ['lista, con los pasos para después', { e: cuenta('team'), guia: DEJADA }, 'panel'],
    ['una personal sin confirmar', { e: cuenta('max') }, 'conexion'],
    ['la misma, ya confirmada', { e: cuenta('max'), privacidad }, 'panel'],
    [
      'sin confirmar, desde los pasos',
      { e: cuenta('max'), guia: ABIERTA },
      'conexion y de regreso',
    ],
    ['sin confirmar, aunque los dejó', { e: cuenta('max'), guia: DEJADA }, 'conexion'],
    [
      'un socio que ve las copias',
      { sinCuenta: true, veCopias: true, guia: ABIERTA },
      'sin-cuenta',
    ],
    [
      'se le cerró la sesión, con auditorías',
      { sinCuenta: true, hayAuditorias: true },
      'sin-cuenta',
    ],
    ['ya no las ve', { sinCuenta: true, guia: ABIERTA }, 'guia'],
    ['ya no las ve, y acabó sus pasos', { sinCuenta: true }, 'dejada'],
    ['se saltó su cuenta y acabó los demás', { guia: SIN_ELLA }, 'dejada'],
    [
      'salió de su cuenta, con los pasos dejados',
      { e: cuenta('max', false), guia: DEJADA },
      'dejada',
    ],
    ['salió de su cuenta', { e: cuenta('max', false) }, 'conexion'],
  ];
  for (const [quien, sabe, a] of casos) {
    const va = destino({ yaVio: true, ...sabe });
    const deRegreso = va.a === 'conexion' && va.volverAGuia ? ' y de regreso' : '';
    assert.equal(va.a + deRegreso, a, quien);
  }
});
