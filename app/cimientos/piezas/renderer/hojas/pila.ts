// Las hojas, una sobre otra: la última que se abre va al frente, con una flecha que regresa a la de
// abajo. Ninguna se anuncia: basta su atributo `hidden`.
import { BASE, capas, Pila } from '../../comun/pila.ts';
import { seVeElGlobo } from '../botones/globo.ts';
import { enPantalla } from '../pantalla.ts';
import { regresarElFoco } from '../teclado/lugar.ts';

export interface Opciones {
  /** Cómo se cierra cada hoja que hace más que esconderse, por su id. */
  cierres?: Readonly<Record<string, () => void>>;
  /** Las que la X de otra deja abiertas: en ellas se estaba escribiendo, y ahí se regresa. */
  seQuedan?: readonly string[];
  /** Corre después de cada acomodo de la pila. */
  alPintar?: () => void;
  /** Si al regresar a una hoja el foco vuelve a donde estaba en ella. */
  enfocar?: boolean;
  /** El nivel propio de una hoja, según los estilos. */
  nivel?: (hoja: HTMLElement) => number;
}

export interface PilaHojas {
  readonly pila: Pila;
  /** Cierra esa hoja; la de abajo queda como estaba. */
  regresar(id: string): void;
  /** Cierra todas, de arriba a abajo, menos la que se diga. */
  cerrarTodas(menos?: string): void;
  /** Cuenta ya lo que se abrió o se cerró hace un instante. */
  alDia(): void;
  debajoDe(id: string): string | null;
  /** «Regresar a “…”», con el título de la hoja de abajo, o null si no hay. */
  rotuloDeAbajo(id: string): string | null;
}

/** La pila de la página, desde que se monta. */
export let pilaHojas: PilaHojas;

const nivelEnPantalla = (hoja: HTMLElement): number =>
  Number.parseInt(getComputedStyle(hoja).zIndex, 10);

/** Las hojas que son una pregunta se contestan: no tienen flecha ni las cierra Escape. */
export function esPregunta(fondo: HTMLElement): boolean {
  const hoja = fondo.querySelector('.hoja');
  return !hoja || hoja.matches('.hoja-letrero, [role="alertdialog"]');
}

export const tituloDe = (hoja: HTMLElement): string =>
  hoja.querySelector('h2')?.textContent?.trim() ?? '';

export function montar(
  documento: Document = document,
  { cierres = {}, seQuedan = [], alPintar, enfocar = true, nivel = nivelEnPantalla }: Opciones = {},
): PilaHojas {
  const pila = new Pila();
  const hojas = new Map(
    [...documento.querySelectorAll<HTMLElement>('.hoja-fondo[id]')].map(hoja => [hoja.id, hoja]),
  );
  const niveles = new Map<string, number>();
  const flechas = new Map<string, HTMLElement>();

  /** Se lee de los estilos cuando la hoja se abre por primera vez. */
  function nivelDe(id: string): number {
    const suyo = niveles.get(id) ?? (nivel(hojas.get(id)!) || BASE);
    niveles.set(id, suyo);
    return suyo;
  }

  const rotulo = (id: string) => {
    const abajo = pila.debajoDe(id);
    return abajo && `Regresar a “${tituloDe(hojas.get(abajo)!)}”`;
  };

  function pintar() {
    documento.body.classList.toggle('con-hoja', pila.ids.length > 0);
    const orden = capas(pila.ids, nivelDe);
    for (const [id, hoja] of hojas) {
      hoja.style.zIndex = String(orden.get(id) ?? '');
      const regreso = rotulo(id);
      hoja.classList.toggle('encima', regreso !== null);
      const flecha = flechas.get(id);
      if (!flecha) continue;
      flecha.hidden = regreso === null;
      flecha.ariaLabel = regreso;
      flecha.title = regreso ?? '';
    }
    alPintar?.();
  }

  /** El foco vuelve al botón que abrió la hoja de encima; si ya no está, a la flecha o a la X. */
  function regresarFoco(id: string) {
    const hoja = hojas.get(id)!;
    if (regresarElFoco(hoja)) return;
    const cerrar = hoja.querySelector<HTMLElement>('.hoja-cabeza > .redondo');
    for (const elemento of [flechas.get(id), cerrar]) {
      elemento?.focus({ preventScroll: true });
      if (elemento && documento.activeElement === elemento) return;
    }
  }

  function anotar(cambios: readonly MutationRecord[]) {
    let cambio = false;
    let seCerro = false;
    for (const { target } of cambios) {
      const hoja = target as HTMLElement;
      const { ids, tope } = pila;
      pila.visto(hoja.id, !hoja.hidden);
      if (pila.ids === ids) continue;
      cambio = true;
      seCerro ||= hoja.hidden && pila.tope !== tope;
      // Lo que se teclea nunca llega a una hoja tapada.
      if (enfocar && !hoja.hidden && pila.tope && pila.tope !== hoja.id)
        hojas.get(pila.tope)!.querySelector<HTMLElement>('.hoja')?.focus({ preventScroll: true });
    }
    // Ya con todo: la que se cerró pudo abrir otra, y el foco es de ésa.
    const { tope } = pila;
    if (enfocar && seCerro && tope && !hojas.get(tope)!.contains(documento.activeElement))
      regresarFoco(tope);
    if (cambio) pintar();
  }

  const vigia = new MutationObserver(anotar);
  const alDia = () => anotar(vigia.takeRecords());

  function cerrar(id: string) {
    if (Object.hasOwn(cierres, id)) cierres[id]!();
    else hojas.get(id)!.hidden = true;
  }

  function regresar(id: string) {
    cerrar(id);
    alDia();
  }

  function cerrarTodas(menos?: string) {
    alDia();
    for (const id of pila.deArribaAbajo(menos)) cerrar(id);
    alDia();
  }

  /** Su propia hoja ya la cerró quien la atiende. */
  function conLaX(id: string) {
    alDia();
    const abajo = pila.deArribaAbajo(id);
    const hasta = abajo.findIndex(otra => seQuedan.includes(otra));
    for (const otra of hasta < 0 ? abajo : abajo.slice(0, hasta)) cerrar(otra);
    alDia();
  }

  /** La flecha de una hoja, junto a su nombre; la de la nota sirve de molde y se queda con la suya. */
  function ponerFlecha(id: string, nombre: HTMLElement, molde: HTMLElement) {
    const flecha = molde.cloneNode(true) as HTMLElement;
    flecha.removeAttribute('id');
    flecha.classList.add('hoja-atras');
    flecha.hidden = true;
    flecha.addEventListener('click', () => regresar(id));
    const grupo = documento.createElement('div');
    grupo.className = 'nota-cabeza';
    nombre.replaceWith(grupo);
    grupo.append(flecha, nombre);
    flechas.set(id, flecha);
  }

  const molde = documento.getElementById('nota-atras');
  for (const [id, hoja] of hojas) {
    vigia.observe(hoja, { attributeFilter: ['hidden'] });
    if (!hoja.hidden) pila.visto(id, true);
    const cabeza = hoja.querySelector('.hoja-cabeza');
    if (!cabeza || esPregunta(hoja)) continue;
    // La X cierra todo lo abierto, hasta donde alguien escribía.
    cabeza.querySelector(':scope > .redondo')?.addEventListener('click', () => conLaX(id));
    const nombre = cabeza.querySelector<HTMLElement>('.hoja-nombre');
    if (nombre && molde && !hoja.contains(molde)) ponerFlecha(id, nombre, molde);
  }

  documento.addEventListener(
    'keydown',
    tecla => {
      // Un globo abierto se cierra él solo, y lo de abajo se queda como está.
      if (tecla.key !== 'Escape' || seVeElGlobo()) return;
      alDia();
      // Cuenta la de más arriba que se ve: puede haber una abierta en otra vista.
      const tope = pila.deArribaAbajo().find(id => enPantalla(hojas.get(id)!));
      const fueraDeLaHoja = (tecla.target as Element).closest('[popover], #comentarios-menu');
      if (!tope || fueraDeLaHoja || esPregunta(hojas.get(tope)!)) return;
      tecla.stopImmediatePropagation();
      regresar(tope);
    },
    true,
  );

  pintar();
  pilaHojas = {
    pila,
    regresar,
    cerrarTodas,
    alDia,
    debajoDe(id) {
      alDia();
      return pila.debajoDe(id);
    },
    rotuloDeAbajo(id) {
      alDia();
      return rotulo(id);
    },
  };
  return pilaHojas;
}
