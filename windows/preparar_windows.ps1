# Prepara una compu con Windows para Varemo: activa WSL, baja Ubuntu y ahi corre `preparar_linux.sh`.
# Acaba con 0 si todo quedo, con 3010 si Windows tiene que reiniciarse y con otro codigo si algo fallo.
# Lo que anuncia empieza con "varemo: "; lo demas es de Windows y de Linux, tal cual. Cada paso ve si ya
# esta hecho: cortado en cualquier momento, al correrlo otra vez sigue. Va sin acentos: este PowerShell
# lee sus guiones con las letras de cada Windows.
param(
  [ValidateSet('todo')][string]$Etapa = 'todo',
  [string]$Distro = 'Ubuntu',
  [Parameter(Mandatory = $true)][string]$Bitacora,
  # La ventana sobre la que sale el permiso de Windows.
  [long]$Ventana = (Get-Process | Where-Object { $_.MainWindowTitle -eq 'Varemo' } | Select-Object -First 1).MainWindowHandle,
  [Parameter(Mandatory = $true)][string]$Requisitos
)
$env:WSL_UTF8 = '1'
[Console]::OutputEncoding = New-Object Text.UTF8Encoding $false
$wsl = "$env:SystemRoot\System32\wsl.exe"

function Decir([string]$renglon) {
  [Console]::Out.WriteLine($renglon)
  try { [IO.File]::AppendAllText($Bitacora, "$renglon`r`n") } catch {}
}

# Corre un programa, dice lo que imprima y contesta su codigo.
function Correr {
  $programa, $suyos = $args
  & $programa @suyos 2>&1 | ForEach-Object { Decir "$_" }
  $LASTEXITCODE
}

function FaltaReiniciar {
  Test-Path 'HKLM:\SOFTWARE\Microsoft\Windows\CurrentVersion\Component Based Servicing\RebootPending'
}

# Al volver a entrar, Windows abre Varemo para esta misma persona.
function Reiniciar {
  Set-ItemProperty 'HKCU:\Software\Microsoft\Windows\CurrentVersion\RunOnce' -Name Varemo -Value $env:VAREMO_REABRIR
  exit 3010
}

function HayLinux {
  & $wsl -d $Distro -u root --exec /bin/true *> $null
  $LASTEXITCODE -eq 0
}

Decir "== $(Get-Date -Format s), etapa $Etapa, PowerShell $($PSVersionTable.PSVersion) =="

Decir 'varemo: paso 1'
# Hay compus donde Windows no deja leer sus caracteristicas. Ahi se ve si esta el servicio que viene con ella.
$plataforma = Get-CimInstance Win32_OptionalFeature -Filter "Name='VirtualMachinePlatform'" -ErrorAction SilentlyContinue
$activada = if ($plataforma) { $plataforma.InstallState -eq 1 } else { [bool](Get-Service vmcompute -ErrorAction SilentlyContinue) }
& $wsl --version *> $null
if ($LASTEXITCODE -ne 0 -or -not $activada) {
  # Lo unico que corre como administrador, que en un despacho suele ser la cuenta de otra persona.
  $activar = New-Object Diagnostics.ProcessStartInfo $wsl, '--install --no-distribution'
  $activar.UseShellExecute = $true
  $activar.Verb = 'runas'
  $activar.WindowStyle = 'Hidden'
  $activar.ErrorDialog = $true
  $activar.ErrorDialogParentHandle = [IntPtr]$Ventana
  Decir 'varemo: paso 1 permiso'
  try { $proceso = [Diagnostics.Process]::Start($activar) } catch {
    # 1223: la persona dijo que no.
    if ($_.Exception.InnerException.NativeErrorCode -eq 1223) { Decir 'varemo: error: permiso' } else { Decir "$_" }
    exit 1
  }
  Decir 'varemo: paso 1'
  $proceso.WaitForExit()
  if (FaltaReiniciar) { Reiniciar }
  if ($proceso.ExitCode -notin 0, 3010) {
    Decir "wsl --install --no-distribution: $($proceso.ExitCode)"
    exit 1
  }
  # Sin saberlo de cierto no se pide reiniciar: se pediria para siempre. Si de verdad falta, lo dice el paso 2.
  if ($plataforma -and -not $activada) { Reiniciar }
}

Decir 'varemo: paso 2'
# Si cerraron la aplicacion a media bajada, esa bajada sigue sola.
Get-CimInstance Win32_Process -Filter "Name='wsl.exe' AND CommandLine LIKE '%--install%'" |
  ForEach-Object { Wait-Process -Id $_.ProcessId -ErrorAction SilentlyContinue }
if (-not (HayLinux)) {
  $null = Correr $wsl --install -d $Distro --no-launch --web-download
  # Un WSL de antes la baja sin darla de alta: lo hace el programa que viene con ella.
  $suyo = "$env:LOCALAPPDATA\Microsoft\WindowsApps\$Distro.exe"
  if (-not (HayLinux) -and (Test-Path $suyo)) { $null = Correr $suyo install --root }
  if ((Correr $wsl -d $Distro -u root --exec /bin/true) -ne 0) {
    if (FaltaReiniciar) { Reiniciar }
    exit 1
  }
}

# La cuenta que Linux ya tenga o, si es nuevo, una con el nombre de la de Windows, sin acentos.
$cuenta = & $wsl -d $Distro --exec /usr/bin/id -un 2> $null
if ($LASTEXITCODE -ne 0 -or $cuenta -eq 'root') {
  $cuenta = $env:USERNAME.Normalize([Text.NormalizationForm]::FormD) -replace '\p{M}'
}
$env:VAREMO_REQUISITOS = Convert-Path -LiteralPath $Requisitos
$env:WSLENV = "VAREMO_REQUISITOS/p:$env:WSLENV"
$codigo = Correr $wsl -d $Distro -u root --cd $PSScriptRoot --exec /bin/bash ./preparar_linux.sh $cuenta

# Vuelve a arrancar con la cuenta de la persona.
& $wsl --terminate $Distro *> $null
exit $codigo
