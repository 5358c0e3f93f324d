#!/bin/bash
# La mitad de Linux de la preparación: la cuenta de la persona, los programas de los papeles, Python con
# sus paquetes y Claude Code. La corre `preparar_windows.ps1` como administrador de Linux, con el nombre
# de la cuenta; la lista de paquetes llega en VAREMO_REQUISITOS, ya con su ruta de Linux. Cada paso ve si
# ya está hecho: cortada en cualquier momento, la siguiente termina lo que falte.
set -euo pipefail
pedida=$1
aqui=$(dirname "$(realpath "$0")")
candado=${TMPDIR:-/tmp}/varemo-preparar.lock

# En su propio renglón, aunque el programa de antes no haya acabado el suyo.
decir() { printf '\nvaremo: %s\n' "$1"; }

# El candado guarda en qué paso va quien lo tiene: quien lo espera dice ese.
paso() {
  echo "$1" > "$candado"
  decir "paso $1"
}

# Una a la vez. Quien cerró la aplicación dejó corriendo la suya, y lo que ella abrió: `apt` hereda el
# candado y lo suelta al acabar.
exec 9>> "$candado"
dicho=
until flock -w 2 9; do
  va=$(cat "$candado")
  [ "$va" = "$dicho" ] || decir "paso $va"
  dicho=$va
done

paso 3
# Sólo letras sencillas, números y guiones; un nombre que ya es de una cuenta del sistema no sirve.
cuenta=$(printf %s "$pedida" | tr '[:upper:]' '[:lower:]' | LC_ALL=C tr -cd 'a-z0-9_-' | sed 's/^[^a-z]*//' | cut -c1-24)
: "${cuenta:=varemo}"
numero=$(id -u "$cuenta" 2> /dev/null || echo 1000)
[ "$numero" -ge 1000 ] || cuenta=varemo-$cuenta
id -u "$cuenta" > /dev/null 2>&1 || useradd --create-home --no-user-group --shell /bin/bash "$cuenta"
casa=$(getent passwd "$cuenta" | cut -d: -f6)
suyo() { runuser -u "$cuenta" -- env HOME="$casa" "$@"; }
cd "$casa"

paso 4
export DEBIAN_FRONTEND=noninteractive
apt="apt-get -q -o DPkg::Lock::Timeout=600 -o Acquire::Retries=3"
# Un Ubuntu recién prendido se actualiza solo, y mientras no deja: se le espera.
dpkg --configure -a || true
for _ in 1 2 3 4 5 6; do $apt update && break || sleep 10; done
# Si la compu se apagó a media instalación, apt no instala nada mientras a uno le falte otro, y da por puesto
# el que se quedó a media copia.
$apt install -y --fix-broken --no-remove --no-install-recommends || true
a_medias=$(dpkg-query -W -f '${db:Status-Eflag} ${binary:Package}\n' | sed -n 's/^reinstreq //p')
[ -z "$a_medias" ] || $apt install -y --reinstall --no-install-recommends $a_medias || true
$apt install -y --no-install-recommends \
  libreoffice-calc libreoffice-writer fonts-liberation fonts-crosextra-carlito poppler-utils tesseract-ocr \
  tesseract-ocr-spa python3-venv git curl ca-certificates procps bubblewrap socat

paso 5
varemo=$casa/.local/share/varemo
suyo mkdir -p "$varemo"
# El Ubuntu que ya tenía la compu puede ser de hace años, con un Python que no alcanza: a algunos se les agrega otro.
alcanza() { suyo "$1" -c 'import sys; sys.exit(sys.version_info < (3, 11))'; }
python=python3
if ! alcanza python3; then
  python=python3.11
  $apt install -y --no-install-recommends python3.11-venv || true
  alcanza "$python" || { decir 'error: ubuntu'; exit 1; }
fi
suyo bash "$aqui/poner_paquetes.sh" "$varemo" \
  "$python" -m pip install -q --disable-pip-version-check -r "$VAREMO_REQUISITOS"

paso 6
claude=$casa/.local/bin/claude
suyo "$claude" --version 2> /dev/null ||
  suyo bash -c 'set -o pipefail; curl -fsSL https://claude.ai/install.sh | bash -s stable'

paso 7
responde() {
  local nombre=$1
  shift
  suyo "$@" && return
  decir "falta: $nombre"
  exit 1
}
responde LibreOffice soffice --version
responde 'el lector de PDF' pdftotext -v
responde 'el lector de imágenes' tesseract --version
responde Python "$varemo"/python*/bin/python3 -m pip check
responde 'Claude Code' "$claude" --version

# Lo último: hasta aquí nadie toma a Linux por listo. Sin su cuenta y su Python en su lugar, una
# preparación cortada sigue al volver a abrir.
[ -e "$varemo/python" ] || suyo mv -T "$varemo/python.nuevo" "$varemo/python"
conf=$(sed -E '/^\s*(default|systemd)\s*=/d' /etc/wsl.conf 2> /dev/null || true)
printf '%s\n[boot]\nsystemd=true\n[user]\ndefault=%s\n' "$conf" "$cuenta" | install -m 644 /dev/stdin /etc/wsl.conf
