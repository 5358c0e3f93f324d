// Los primeros pasos como se ven en las fotos: el momento lo escoge la escena, y nada se guarda.

import type { PUENTE } from '../../../casa/comun/puente.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { DatosDeEntrada } from '../../entrada/comun/puente.ts';
import type { PrimerosPasos } from '../../entrada/comun/registro.ts';
import { esPasoDe } from '../comun/catalogo.ts';
import type { EstadoDeGuia, LoTuyoState, Parte } from '../comun/estado.ts';
import { aviso, type Hechos, pasos, soloRevisa, textoPrueba } from '../comun/pasos.ts';
import type { MarcasDeGuia } from '../comun/puente.ts';
import { type DelEncargado, type DelSocio, loTuyo } from '../comun/tuyo.ts';
import { conSusMarcas } from './tuyo.ts';

const NUEVA: Hechos = {
  windows: false,
  linuxListo: true,
  conectada: false,
  despacho: false,
  prueba: 'pendiente',
  auditorias: 0,
  avisos: false,
  administra: false,
  copia: false,
  invitada: false,
  socio: false,
};
const CON_CUENTA: Hechos = { ...NUEVA, conectada: true, despacho: true };

export const MOMENTOS = {
  inicio: NUEVA,
  windows: { ...NUEVA, windows: true, linuxListo: false },
  despacho: { ...NUEVA, conectada: true },
  copia: { ...CON_CUENTA, administra: true },
  avisos: CON_CUENTA,
  prueba: { ...CON_CUENTA, avisos: true },
  corriendo: { ...CON_CUENTA, avisos: true, prueba: 'elaborando' },
  carpetas: { ...CON_CUENTA, avisos: true, prueba: 'listo' },
  listo: { ...CON_CUENTA, avisos: true, prueba: 'listo', auditorias: 1 },
  socio: { ...CON_CUENTA, socio: true },
} as const satisfies Record<string, Hechos>;

export const foto = {
  momento: null as keyof typeof MOMENTOS | null,
  marcas: {} as PrimerosPasos,
  /** Lo que se sabe de quien ve «Lo tuyo»; sin ninguno de los dos, no le sale. */
  socio: null as Partial<DelSocio> | null,
  encargado: null as Partial<DelEncargado> | null,
  /** Al despacho le falta el libro de las NIA. */
  sinNia: false,
  /** La compu ya es de un despacho. */
  delDespacho: false,
};

const tuyo = (): LoTuyoState | null =>
  loTuyo({
    socio: { ve: !!foto.socio, decide: true, todas: true, celular: false, ...foto.socio },
    encargado: {
      lleva: !!foto.encargado,
      sinElegir: false,
      conNube: true,
      hayAbierta: true,
      ...foto.encargado,
    },
    registro: foto.marcas,
  });

function marcar(marcas: MarcasDeGuia): EstadoDeGuia {
  foto.marcas = conSusMarcas(foto.marcas, marcas);
  return estado();
}

/** Lo que se hizo en otra pantalla: contesta cómo queda, o null si ya estaba o a nadie se le enseña. */
export function hacerEnFoto(parte: Parte, id: string): LoTuyoState | null {
  const yaEsta = foto.marcas[parte]?.pasos?.[id] === 'visto';
  if (!foto[parte] || yaEsta || !esPasoDe(parte, id)) return null;
  marcar({ [parte]: { visto: id } });
  return tuyo();
}

function estado(): EstadoDeGuia {
  const hechos: Hechos = MOMENTOS[foto.momento ?? 'listo'];
  const guia = pasos(hechos, foto.marcas);
  return {
    ...guia,
    sale: foto.momento !== null,
    aviso: aviso(guia, foto.marcas),
    sinNia: foto.sinNia,
    sinNif: false,
    soloRevisa: soloRevisa(hechos),
    prueba: {
      estado: hechos.prueba,
      texto: textoPrueba(hechos.prueba, { minutos: 2.4 }),
      trabajo: '/ejemplo/Empresa de prueba',
      espera: null,
    },
    despacho: 'Despacho Ejemplo',
    cuenta: hechos.conectada ? 'Conectada con tu cuenta de Claude, plan Max o Ultra.' : null,
    tuyo: tuyo(),
  };
}

/** Quien abre por primera vez: la bienvenida no lleva a ningún lado hasta que la escena diga. */
const ENTRADA: Omit<DatosDeEntrada, 'delDespacho'> = {
  yaVio: false,
  enPasos: false,
  sinCuenta: false,
  veCopias: false,
  hojaCopia: false,
};

export const ejemplo: Partial<Respuestas<typeof PUENTE>> = {
  entrada: () => ({ ...ENTRADA, delDespacho: foto.delDespacho }),
  marcarEntrada: () => true,
  guia: estado,
  marcarGuia: marcar,
  permisoAvisos() {
    if (foto.momento === 'avisos') foto.momento = 'prueba';
    return { ok: true, pregunta: true };
  },
  ajustesAvisos: () => true,
  pruebaGuia: () => ({ ok: true }),
  abrirPrueba: () => null,
};
