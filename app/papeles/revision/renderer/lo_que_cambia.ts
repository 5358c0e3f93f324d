import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { apagar } from '../../../cimientos/piezas/renderer/botones/apagar.ts';
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';
import { alfabetico } from '../../../cimientos/texto/comun/orden.ts';
import { esDelPapel, respuestasSinEntrar } from '../../../dudas/pendientes/comun/sin_entrar.ts';
import { faltaEscoger } from '../../../equipo/entre_compus/renderer/papeles.ts';
import { cambioPedido } from '../comun/pedido.ts';
import {
  type Abierta,
  actual,
  aprobar,
  avisar,
  decirJuntoALaNota,
  laHoja,
  listaParaAprobar,
  nota,
  quitarPregunta,
  seVeLaSuya,
  YA_ESTA,
} from './abierta.ts';
import { ofrecerOtro } from './el_que_sigue.ts';
import { pintarPendientes } from './pendientes.ts';
import { pintarTambien } from './tambien.ts';

const SE_CORRIGE = 'Se está corrigiendo: regresa a “Para revisar” con lo que le cambió.';

const OTRA_VERSION =
  'Este papel cambió desde que lo abriste. Ábrelo otra vez para decidir con la versión nueva.';

const FALTA_ESCOGER =
  'También lo hizo otra compu. Se escoge en “Para revisar”, y ése es el que se aprueba.';

const OTRO_PENDIENTE = 'Este papel tiene otro pendiente.';

const SIGUE_TU_NOTA =
  'Lo que escribiste sigue aquí: si pide cambiarlo, mándalo con “Pedir un cambio”.';

/** Lo que se contestó y no ha entrado: se dice también si se contesta con la hoja abierta. */
export function avisarContestados({ noPuede, origen, papel, pendientes }: Abierta) {
  // A quien no lo aprueba no le toca; a los demás, lo que se lee arriba es por qué ya no se aprueba.
  if (noPuede !== null || aprobar().ariaDisabled === 'true') return;
  // Lo que se acaba de contestar llega al panel un momento después.
  const recien = pendientes.filter(({ contestado }) => contestado).map(({ id }) => id);
  const enPanel = origen.enEstePanel
    ? respuestasSinEntrar(papel, visor?.pendientes?.abiertas ?? [])
    : [];
  const ids = [...new Set([...recien, ...enPanel])].sort(alfabetico);
  const { titulo, texto } = origen.sinEntrar;
  // Ya entraron todas.
  if (ids.length === 0 && $('#aprobar-aviso-titulo')!.textContent === titulo) avisar('');
  if (ids.length === 0) return;
  const dice = texto(enumerar(ids));
  if ($('#aprobar-aviso-texto')!.textContent !== dice) avisar(titulo, dice);
}

/**
 * Los que salieron con la hoja abierta se enseñan y cuentan: nadie aprueba un papel con algo que no vio. Los que ya se
 * resolvieron dejan de contar.
 */
export function verLosNuevos(esta: Abierta): boolean {
  const { enPanel, origen, papel, pendientes } = esta;
  if (!origen.enEstePanel || esta.enviando || !seVeLaSuya(esta) || !visor?.pendientes) return false;
  const { abiertas } = visor.pendientes;
  const vistos = new Set(pendientes.map(({ id }) => id));
  const nuevos = abiertas.filter(uno => !vistos.has(uno.id) && esDelPapel(uno, papel));
  const hoy = new Set(abiertas.map(({ id }) => id));
  // El que apenas se anotó llega al panel un momento después.
  const siguen = pendientes.filter(({ id }) => hoy.has(id) || !enPanel.has(id));
  for (const id of hoy) enPanel.add(id);
  esta.pendientes = [...siguen, ...nuevos.map(({ id, titulo }) => ({ id, titulo }))];
  // El que se acaba de contestar también lo dice.
  pintarPendientes(origen.pendientes(esta), esta.donde.clave, esta.noPuede === null);
  if (nuevos.length === 0 && siguen.length === pendientes.length) return false;
  // Apagado, su aviso ya dice por qué no se aprueba.
  if (aprobar().ariaDisabled === 'true') return false;
  esta.pregunto = false;
  esta.desde = performance.now();
  // Mientras pide un cambio, su botón lo manda.
  if (!esta.cambia) listaParaAprobar(esta);
  if (nuevos.length === 0) return false;
  const cuales = nuevos.map(uno => `${uno.id} · ${uno.titulo}`).join('; ');
  avisar(OTRO_PENDIENTE, cuales);
  if (!esta.cambia) decirJuntoALaNota(`${OTRO_PENDIENTE} ${cuales}`);
  return true;
}

/** Los de un papel de otra compu: lo que se les contesta, o se resuelve allá, con la hoja abierta. */
export async function verLosDeOtra(esta: Abierta): Promise<void> {
  const { origen, pendientes } = esta;
  if (origen.enEstePanel || esta.enviando || !seVeLaSuya(esta)) return;
  const hoy = await origen.leer();
  if (actual !== esta || 'error' in hoy) return;
  esta.pendientes = hoy.pendientes.filter(({ id }) => pendientes.some(uno => uno.id === id));
  pintarPendientes(origen.pendientes(esta), esta.donde.clave, esta.noPuede === null);
  const cambioElBoton = esta.pendientes.length < pendientes.length && !esta.cambia;
  if (cambioElBoton && !esta.pregunto && aprobar().ariaDisabled !== 'true') listaParaAprobar(esta);
  avisarContestados(esta);
}

/** El cambio que se le pidió y todavía no lleva: quien lo pidió regresa a esta hoja, y otra persona no lo sabe. */
export function decirLoPedido(esta: Abierta) {
  const { origen, papel } = esta;
  const dichos = { mejoras: visor?.mejoras, sinEntrar: visor?.correcciones?.sinEntrar };
  const pedido = origen.enEstePanel && cambioPedido(dichos, papel, visor?.ejercicio);
  const dice = $('#aprobar-pedido')!;
  ponerOculto(dice, !pedido);
  dice.replaceChildren(
    ...(pedido
      ? [
          talCual(pedido.quien),
          // Quien lo arregló a mano no pidió nada.
          pedido.version
            ? ' subió su versión, que todavía no entra: '
            : ' pidió un cambio que todavía no entra: ',
          talCual(`“${pedido.version ?? pedido.texto}”`),
          '.',
        ]
      : []),
  );
  ofrecerOtro(esta);
}

/** Alguien más lo aprobó mientras la persona lo revisaba: su nota dice quién y cuándo. */
export function decirQueYaEsta(esta: Abierta, quienYCuando = '') {
  const yaSeLee = $('#aprobar-aviso-texto')!.textContent === quienYCuando;
  if (esta.yaNo !== 'aprobado' || !yaSeLee) {
    avisar(YA_ESTA, quienYCuando);
    apagar(aprobar(), { titulo: 'Aprobar', estado: YA_ESTA });
    const seManda = nota().value && esta.origen.mejorar;
    decirJuntoALaNota(seManda ? `${YA_ESTA} ${SIGUE_TU_NOTA}` : YA_ESTA);
  }
  esta.yaNo = 'aprobado';
  ofrecerOtro(esta);
}

/** Con esta versión ya no se decide: queda pasar a la nueva o, si todavía no se revisa, cerrarla. */
export function yaNoEsElMismo(
  esta: Abierta,
  porque: string,
  que = 'El papel cambió.',
): HTMLElement {
  quitarPregunta();
  esta.yaNo = 'es otro';
  ofrecerOtro(esta);
  const abrir = esta.laNueva();
  const dice = abrir ? 'Revisar la versión nueva' : 'Cerrar';
  const suyo = $('#aprobar-aviso-botones > .cerrar-hoja');
  if (suyo?.dataset.dice === dice && $('#aprobar-aviso-texto')!.textContent === porque) return suyo;
  const salida = boton('boton-vidrio cerrar-hoja', dice, () =>
    abrir ? abrir(salida) : laHoja().cerrar(),
  );
  salida.dataset.dice = dice;
  avisar(que, porque, salida);
  apagar(aprobar(), { titulo: 'Aprobar', estado: porque });
  decirJuntoALaNota(porque);
  return salida;
}

/** Se pidió un cambio, o alguien más lo decidió: lo que se ve ya no se puede aprobar. */
export function revisarQueSiga() {
  if (!actual || actual.enviando || !seVeLaSuya(actual)) return;
  // Quien le pidió un cambio ya no decide nada más en su hoja.
  if (actual.yaNo === 'se pidió') return;
  pintarTambien(actual.papel);
  if (faltaEscoger(actual.papel))
    return void yaNoEsElMismo(actual, FALTA_ESCOGER, 'Falta escoger con cuál se queda el equipo.');
  const { aprobado, cambio, pidio } = actual.origen.comoSigue();
  if (aprobado !== undefined) {
    quitarPregunta();
    return decirQueYaEsta(actual, aprobado);
  }
  if (pidio) yaNoEsElMismo(actual, pidio, 'Ya se le pidió un cambio.');
  else if (cambio === 'se corrige') yaNoEsElMismo(actual, SE_CORRIGE, 'Todavía no se aprueba.');
  else if (cambio) yaNoEsElMismo(actual, OTRA_VERSION);
}
