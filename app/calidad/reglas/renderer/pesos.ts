// «Los pesos del puntaje de las pólizas»: cuánto suma cada señal, y la forma donde el despacho pone los suyos.
import { AVISO } from '../../../cimientos/piezas/comun/borradores.ts';
import { mensajeDeForma, rotulo } from '../../../cimientos/piezas/renderer/campos/formas.ts';
import { campoNumero } from '../../../cimientos/piezas/renderer/campos/numero.ts';
import { botonesJuntos, ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { boton, con, negritas, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoDesplazar } from '../../../cimientos/piezas/renderer/pantalla.ts';
import { comoFunciona, verMas } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { cerrarLaDeAhi } from '../../../cimientos/piezas/renderer/pregunta/panel.ts';
import { conEscape } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { conMayuscula, conMinuscula } from '../../../cimientos/texto/comun/fecha.ts';
import { recordarForma } from '../../../despacho/cuenta/renderer/escrito.ts';
import type { ReglasGuardadas } from '../comun/puente.ts';
import type { CambioDeReglas, Pesos } from '../comun/registros.ts';
import type { VistaDePesos } from '../comun/vista.ts';
import { decirLoQueFalta, preguntarYGuardar, soloEsta } from './guardar.ts';

const ALTO = 'Alto, desde';
const VOLVER = 'Volver a los de Varemo';
const COMO = [
  'Cada póliza del año suma los puntos de las señales que trae, hasta 100, y dice en palabras por qué. Desde el umbral es de puntaje alto: ésas van primero en la muestra y se juntan por cuenta y aseveración en “Antes de firmar”.',
  'Los números no son de la norma: la norma dice qué buscar, no cuánto pesa cada cosa. Los de Varemo siguen el orden de la NIA 240 y de la base de conocimiento del despacho; con 0, una señal no suma.',
  'Se ponen una vez para todas las auditorías. Cada una los toma en su siguiente puntaje, y lo que propone para la matriz de riesgos, en “Antes de firmar”, dice quién puso los pesos y cuándo.',
];
const DESDE_AHORA =
  ' Cada una los toma en su siguiente puntaje de las pólizas; lo ya anotado se queda con los pesos con que se hizo, y lo dice. Queda anotado quién los cambió y cuándo. Se pueden cambiar después.';

const puntos = (n: number) => `${n} ${n === 1 ? 'punto' : 'puntos'}`;

interface Renglon {
  /** La señal, o null si es el umbral. */
  senal: string | null;
  nombre: string;
  valor: number;
  varemo: number;
  porQue: string;
  min: number;
}

const renglonesDe = ({ alto, altoVaremo, porQueAlto, senales }: VistaDePesos): Renglon[] => [
  { senal: null, nombre: ALTO, valor: alto, varemo: altoVaremo, porQue: porQueAlto, min: 1 },
  ...senales.map(({ senal, peso, varemo, porQue }) => ({
    senal,
    nombre: conMayuscula(senal),
    valor: peso,
    varemo,
    porQue,
    min: 0,
  })),
];

function filaDe({ nombre, valor, varemo, porQue }: Renglon): HTMLElement {
  const razon = valor === varemo ? porQue : `En Varemo, ${puntos(varemo)}: ${conMinuscula(porQue)}`;
  return con(
    nodo('li'),
    con(nodo('p', 'nota'), negritas(`${nombre}:`), ` ${puntos(valor)}. ${razon}`),
  );
}

function deQuienSon({ delDespacho, quien, desde }: VistaDePesos): string {
  if (!delDespacho) return 'Son los de Varemo: tu despacho todavía no pone los suyos.';
  const cuando = desde ? ` el ${desde}` : '';
  return `Los puso ${quien ?? 'alguien del despacho'}${cuando}; lo demás, como en Varemo.`;
}

function campoPeso({ nombre, valor, varemo, min }: Renglon) {
  const numero = campoNumero({
    etiqueta: nombre,
    lugar: String(varemo),
    valor,
    min,
    max: 100,
    paso: 5,
  });
  const caja = con(
    nodo('div', 'pesos-renglon'),
    nodo('span', 'parametros-nombre', nombre),
    numero,
    nodo('span', 'detalle', `Varemo: ${varemo}`),
  );
  return { caja, campo: numero.campo };
}

/** Lo que el despacho cambia de los de Varemo, o por qué no se puede guardar. */
export function pesosEscritos(
  renglones: readonly Renglon[],
  escritos: readonly string[],
): { pesos: Pesos } | { falta: string; cual?: number } {
  for (const [cual, { nombre, min }] of renglones.entries()) {
    const escrito = escritos[cual]!.trim();
    if (!/^\d+$/.test(escrito) || Number(escrito) < min || Number(escrito) > 100)
      return { falta: `En “${nombre}”, escribe un número entero de ${min} a 100.`, cual };
  }
  const senales = renglones.flatMap(({ senal, varemo }, i) =>
    senal === null ? [] : [{ senal, varemo, peso: Number(escritos[i]) }],
  );
  if (senales.every(({ peso }) => peso === 0))
    return {
      falta: 'Con todas las señales en 0 ninguna póliza sumaría puntos: deja al menos una.',
    };
  const suyos = senales.filter(({ peso, varemo }) => peso !== varemo);
  const alto = Number(escritos[0]);
  return {
    pesos: {
      ...(suyos.length > 0 && {
        pesos: Object.fromEntries(suyos.map(({ senal, peso }) => [senal, peso])),
      }),
      ...(alto !== renglones[0]!.varemo && { alto }),
    },
  };
}

export function pesosDelPuntaje(
  dada: VistaDePesos | null,
  puede: boolean,
  alDia: (quedaron: ReglasGuardadas) => void,
): HTMLElement | null {
  if (!dada) return null;
  let vista = dada;
  const bloque = nodo('section', 'pesos-puntaje');
  const lista = nodo('ul', 'parametros-lista');
  const deQuien = nodo('p', 'detalle');
  const { renglon: mensaje, decir, avisar } = mensajeDeForma();
  const volver = boton('boton-texto', VOLVER);
  const cambiar = boton('boton-vidrio', 'Cambiarlos');
  const botones = botonesJuntos('bloque-botones', volver, cambiar);
  const forma = nodo('form', 'parametros-forma');
  let olvidar = () => {};

  function pintar(): void {
    lista.replaceChildren(...renglonesDe(vista).map(filaDe));
    verMas(lista, 'pesos-del-puntaje', 5);
    deQuien.textContent = deQuienSon(vista);
    ponerOculto(volver, !vista.delDespacho);
  }
  const cerrar = () => {
    ponerOculto(forma, true);
    ponerOculto(botones, false);
  };
  const volverAlBoton = () => {
    cerrarLaDeAhi(forma);
    cerrar();
    cambiar.focus();
  };
  conEscape(forma, volverAlBoton);
  const preguntar = (
    donde: HTMLElement,
    reemplaza: HTMLElement,
    cambio: Pick<CambioDeReglas, 'puntaje' | 'habia'>,
    texto: string,
  ) => {
    const sinPesos = Object.keys(cambio.puntaje ?? {}).length === 0;
    preguntarYGuardar({
      donde,
      reemplaza,
      cambio,
      q: {
        pregunta: sinPesos
          ? '¿Volver a los pesos de Varemo?'
          : '¿Guardar los pesos de tu despacho?',
        boton: sinPesos ? VOLVER : 'Guardarlos',
        texto,
      },
      alGuardar(quedaron) {
        vista = quedaron.puntajeVista ?? vista;
        alDia(quedaron);
        olvidar();
        cerrar();
        pintar();
        cambiar.focus({ preventScroll: true });
        avisar(
          sinPesos
            ? 'Listo: van los de Varemo.'
            : 'Guardados: cada auditoría los toma en su siguiente puntaje.',
        );
      },
    });
  };

  /** Se arma cada vez: lo que se canceló no regresa; lo que se quedó a medias, sí. */
  function abrirForma(): void {
    const renglones = renglonesDe(vista);
    const campos = renglones.map(campoPeso);
    const leFalta = mensajeDeForma();
    const cancelar = boton('boton-texto', 'Cancelar', () => {
      olvidar();
      volverAlBoton();
    });
    const guardar = boton('boton-acento', 'Guardar los pesos');
    guardar.type = 'submit';
    const pie = botonesJuntos('hoja-acciones', cancelar, guardar);
    const cajas = con(
      nodo('div', 'parametros-forma'),
      rotulo('Desde cuántos puntos es de puntaje alto (de 1 a 100):'),
      campos[0]!.caja,
      rotulo('Cuánto suma cada señal (de 0 a 100; con 0, no suma):'),
      ...campos.slice(1).map(({ caja }) => caja),
    );
    const borrador = recordarForma(cajas, 'pesos');
    olvidar = borrador.quitar;
    if (borrador.regreso) leFalta.decir(AVISO);
    forma.replaceChildren(cajas, leFalta.renglon, pie);
    forma.onsubmit = envio => {
      envio.preventDefault();
      const escrito = pesosEscritos(
        renglones,
        campos.map(({ campo }) => campo.value),
      );
      if ('falta' in escrito) {
        const { falta, cual = -1 } = escrito;
        return decirLoQueFalta(leFalta, falta, pie, campos[cual]?.campo);
      }
      leFalta.decir('');
      const { pesos } = escrito;
      const iguales = Object.keys(pesos).length === 0;
      const valen = iguales
        ? 'Son los mismos de Varemo: tu despacho seguirá los de Varemo.'
        : 'Valen para todas las auditorías del despacho.';
      const antes = pesosEscritos(
        renglones,
        renglones.map(({ valor }) => String(valor)),
      );
      const habia = 'pesos' in antes ? { habia: { puntaje: antes.pesos } } : {};
      preguntar(forma, pie, { puntaje: pesos, ...habia }, `${valen}${DESDE_AHORA}`);
    };
    decir('');
    soloEsta(cerrar);
    ponerOculto(forma, false);
    ponerOculto(botones, true);
    campos[0]!.campo.focus({ preventScroll: true });
    campos[0]!.caja.scrollIntoView({ block: 'center', behavior: comoDesplazar() });
  }

  cambiar.addEventListener('click', abrirForma);
  volver.addEventListener('click', () => {
    decir('');
    preguntar(
      ...([bloque, botones, { puntaje: {} }] as const),
      'Las auditorías del despacho puntúan otra vez con los pesos y el umbral de Varemo desde su siguiente puntaje; lo ya anotado se queda con los pesos con que se hizo. Queda anotado quién lo cambió y cuándo.',
    );
  });
  ponerOculto(forma, true);
  con(
    bloque,
    nodo('h4', 'parametros-titulo', 'Los pesos del puntaje de las pólizas'),
    con(nodo('div'), lista),
    deQuien,
    comoFunciona(COMO),
    puede && botones,
    puede && forma,
    puede && mensaje,
  );
  pintar();
  return bloque;
}
