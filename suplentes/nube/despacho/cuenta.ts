// La cuenta del despacho como la ve cada quien, y lo que se prende o se cambia en ella.
import { calidadEspera } from '../calidad/registro.ts';
import { borrarTodas, lasApagadas, veCopias } from '../distancia/copias.ts';
import { fechaDe, type Pedido, rechazar } from '../pedido.ts';
import { recibirAccesos } from './accesos.ts';
import { entraronDespues, leQuitaron } from './compus.ts';
import { expediente } from './expediente.ts';
import { esTitular, rolDe, titularDe } from './papel.ts';
import { encargadosDe, exigir, leToca } from './quien.ts';
import { relevosDe } from './relevos.ts';

export function cuenta(pedido: Pedido) {
  const { despacho, persona } = pedido;
  const titular = esTitular(despacho, persona);
  const { rol, porOmision } = rolDe(despacho, persona);
  const { copia } = despacho;
  const encargados = encargadosDe(despacho);
  return {
    estado: 'activa',
    despacho: despacho.nombre,
    titular,
    nombre_titular: titularDe(despacho).nombre,
    ...(!titular && { persona: persona.nombre, persona_id: persona.id }),
    rol,
    rol_por_omision: porOmision,
    rol_asignado: persona.rol,
    decide_a_distancia: rol === 'socio',
    encargado_de: Object.keys(encargados).filter(empresa => encargados[empresa] === persona.id),
    administra: leToca(pedido, 'llevar_a_la_gente'),
    invita: leToca(pedido, 'llevar_a_la_gente'),
    politicas: despacho.politicas,
    politicas_puede: leToca(pedido, 'cambiar_reglas'),
    copia_socio: copia === true,
    copia_alguna_vez: copia !== undefined,
    copia_cambia: leToca(pedido, 'cambiar_la_copia'),
    copia_auditorias: leToca(pedido, 'copiar_auditorias'),
    copias_apagadas: lasApagadas(pedido),
    ve_vistas: veCopias(pedido),
    ve_todas: leToca(pedido, 'ver_auditoria'),
    ...(persona.lugar && { lugar: persona.lugar }),
    otras_compus: entraronDespues(pedido),
    compus_quitadas: leQuitaron(pedido),
    relevos: relevosDe(pedido),
    noche_actualizar: noche(pedido),
    noche_puede: leToca(pedido, 'cambiar_reglas'),
    expediente: expediente(pedido),
    responsables: despacho.responsables,
    responsables_puede: leToca(pedido, 'asignar_la_calidad'),
    calidad_espera: calidadEspera(pedido),
  };
}

const INICIOS = [20, 21, 22, 23, 0, 1, 2, 3, 4, 5];

const noche = ({ despacho: { noche: desde = 3, noche: escogida } }: Pedido) => ({
  desde,
  hasta: (desde + 2) % 24,
  por_omision: escogida === undefined,
});

export function cambiarNoche(pedido: Pedido) {
  exigir(pedido, 'cambiar_reglas');
  const { desde } = pedido.cuerpo;
  if (desde === null) delete pedido.despacho.noche;
  else pedido.despacho.noche = INICIOS.find(h => h === desde) ?? rechazar(400, 'Elige la hora.');
  return noche(pedido);
}

export function cambiarCopia(pedido: Pedido) {
  exigir(pedido, 'cambiar_la_copia');
  pedido.despacho.copia = pedido.cuerpo.prender === true;
  if (!pedido.despacho.copia) borrarTodas(pedido);
  return { ok: true, copia: pedido.despacho.copia };
}

/** El aviso de las compus que no llevan la fila de quién abrió qué. */
export const abrioCopia = (pedido: Pedido) => {
  const { empresa, compu, cuando = fechaDe(pedido.ahora) } = pedido.cuerpo;
  const evento = { que: 'abrio', empresa, compu, cuando };
  return recibirAccesos({ ...pedido, cuerpo: { eventos: [evento] } });
};

export const hora = ({ ahora }: Pedido) => ({ ahora: fechaDe(ahora) });
