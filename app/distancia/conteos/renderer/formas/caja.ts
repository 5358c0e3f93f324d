// Lo que hay en una caja: sus billetes y monedas, sus vales y sus comprobantes, con lo que van sumando.
import {
  type CampoNumero,
  campoNumero,
  enteroEscrito,
} from '../../../../cimientos/piezas/renderer/campos/numero.ts';
import { boton, con, nodo } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../../cimientos/puente/renderer/puente.ts';
import { DENOMINACIONES, nombreDe, sumaArqueo } from '../../comun/caja.ts';
import { deCentavos, dinero, enCentavos } from '../../comun/cifras.ts';
import type { CajaEscrita } from '../../comun/puente.ts';
import { cifrasToma, tomaQuien } from '../piezas.ts';
import { campoCifra, campoCorto, campoNota } from './campos.ts';
import { botonDeForma, type EnLaHoja } from './en_su_lugar.ts';

const VUELTA = {
  etiqueta: 'Vuelta atrás',
  texto: 'Si la cuentas otra vez, lo nuevo manda y lo de antes queda en su historial.',
};
const MAX_PIEZAS = 100_000;

type Clase = keyof typeof DENOMINACIONES;
type Papelito = CajaEscrita['vales'][number];

/** Cuánto suma lo escrito, como se lee mientras se escribe. */
export function sumaEscrita(caja: Omit<CajaEscrita, 'nota'>) {
  const { efectivo, vales, comprobantes, total } = sumaArqueo(caja);
  return {
    efectivo: dinero(efectivo),
    papeles: dinero(deCentavos(enCentavos(vales) + enCentavos(comprobantes))),
    total: dinero(total),
  };
}

function piezasDe(clase: Clase, titulo: string) {
  const campos = new Map<string, CampoNumero>();
  const filas = DENOMINACIONES[clase].map(valor => {
    const nombre = nombreDe(valor);
    const campo = campoNumero({ lugar: '0', etiqueta: `${titulo} de ${nombre}`, max: MAX_PIEZAS });
    campos.set(valor, campo);
    const dice = valor === '20' ? `${nombre}, billete o moneda` : nombre;
    return con(nodo('div', 'toma-pieza'), nodo('span', '', dice), campo);
  });
  return {
    caja: con(nodo('div', 'toma-piezas'), nodo('h4', '', titulo), ...filas),
    leer: () =>
      Object.fromEntries(
        [...campos].map(([valor, { campo }]) => [valor, enteroEscrito(campo.value)]),
      ),
    poner(escritas: Record<string, string>) {
      for (const [valor, { campo }] of campos) campo.value = escritas[valor] ?? '';
    },
  };
}

function papelitos(titulo: string, rotulo: string, lugar: string) {
  const lista = nodo('div', 'toma-papelitos');
  const puestos: { concepto: HTMLInputElement; importe: HTMLInputElement }[] = [];
  function agregar({ concepto, importe }: Papelito = { concepto: '', importe: '' }) {
    const que = campoCorto('Concepto', lugar, 160);
    const cuanto = campoCifra('Importe', '$0.00');
    que.campo.value = concepto;
    cuanto.campo.value = importe;
    puestos.push({ concepto: que.campo, importe: cuanto.campo });
    lista.append(con(nodo('div', 'toma-papelito'), que.caja, cuanto.caja));
    return que.campo;
  }
  const otro = boton('boton-vidrio', rotulo, () => agregar().focus());
  return {
    caja: con(
      nodo('div', 'toma-piezas'),
      nodo('h4', '', titulo),
      lista,
      con(nodo('div', 'bloque-botones'), otro),
    ),
    leer: (): Papelito[] =>
      puestos
        .map(({ concepto, importe }) => ({ concepto: concepto.value, importe: importe.value }))
        .filter(({ concepto, importe }) => concepto.trim() || importe.trim()),
    poner(escritos: readonly Papelito[]) {
      for (const uno of escritos) agregar(uno);
    },
  };
}

export function contarCaja(
  hoja: EnLaHoja,
  lugar: HTMLElement,
  rotulo: string,
): HTMLButtonElement | null {
  return botonDeForma(hoja, { lugar, clave: 'caja', rotulo }, () => {
    const billetes = piezasDe('billetes', 'Billetes');
    const monedas = piezasDe('monedas', 'Monedas');
    const vales = papelitos('Vales', 'Agregar vale', 'A nombre de quién y para qué');
    const comprobantes = papelitos(
      'Comprobantes',
      'Agregar comprobante',
      'Factura o ticket, y de qué',
    );
    const nota = campoNota('Quién estaba presente, lo que viste');
    const leer = (): CajaEscrita => ({
      billetes: billetes.leer(),
      monedas: monedas.leer(),
      vales: vales.leer(),
      comprobantes: comprobantes.leer(),
      nota: nota.campo.value,
    });
    const totales = nodo('div', 'toma-totales');
    const sumar = () => {
      const { efectivo, papeles, total } = sumaEscrita(leer());
      totales.replaceChildren(
        cifrasToma([
          ['Efectivo', efectivo],
          ['Vales y comprobantes', papeles],
          ['Total contado', total],
        ]),
      );
    };
    const dentro = con(
      nodo('div', 'toma-caja'),
      con(nodo('div', 'toma-denominaciones'), billetes.caja, monedas.caja),
      vales.caja,
      comprobantes.caja,
      nota.caja,
      totales,
    );
    dentro.addEventListener('input', sumar);
    // Como en Excel: con Enter se sigue contando, y la caja no se guarda a medias.
    dentro.addEventListener('keydown', tecla => {
      const campos = [...dentro.querySelectorAll<HTMLInputElement>('input, textarea')];
      const cual = campos.indexOf(tecla.target as HTMLInputElement);
      if (tecla.key !== 'Enter' || !campos[cual]?.matches('input')) return;
      tecla.preventDefault();
      if (tecla.repeat) return;
      campos[cual + 1]!.focus();
      campos[cual + 1]!.select();
    });
    sumar();
    return {
      contenido: [dentro],
      campos: {
        leer,
        poner(escrito: CajaEscrita) {
          billetes.poner(escrito.billetes as Record<string, string>);
          monedas.poner(escrito.monedas as Record<string, string>);
          vales.poner(escrito.vales);
          comprobantes.poner(escrito.comprobantes);
          nota.campo.value = escrito.nota;
          sumar();
        },
      },
      primero: dentro.querySelector('input')!,
      guardar: 'Guardar el arqueo',
      pregunta: () => ({
        pregunta: '¿Guardar el arqueo?',
        boton: 'Guardarlo',
        texto: `Se anota lo contado (${sumaEscrita(leer()).total} entre efectivo, vales y comprobantes) con tu nombre y la hora, y se compara contra el saldo en libros.`,
        renglones: [VUELTA],
      }),
      mandar: () =>
        varemo.tomaArqueoContar({ id: hoja.id, conteo: leer(), quien: tomaQuien() }, hoja.trabajo),
    };
  });
}
