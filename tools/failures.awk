# Summarises the output of "dotnet test" at the end of ./test, because often only the last lines of a long log are kept: the failures,
# each with the beginning and the end of its message, and the totals.
BEGIN {
  most_lines = 40
  most_failures = 10
}

/^[^ ]/ { is_failure = 0 }
/^failed / { is_failure = 1 }
/\.dll / { module = $1 }

# Exit code 2 only means that tests have failed, and those are listed anyway.
/^Exit code: / && $3 != 2 {
  is_failure = 1
  $0 = module " has ended with code " $3
}

is_failure && /^[^ ]/ { failures++ }
is_failure && !/^  from / { told[failures, ++length_of[failures]] = $0 }
/^  succeeded: / { passed += $2 }

END {
  shown = failures < most_failures ? failures : most_failures
  for (i = 1; i <= shown; i++) {
    half = int(most_lines / shown / 2)
    print ""
    for (line = 1; line <= length_of[i]; line++)
      if (line <= half || line > length_of[i] - half)
        print told[i, line]
      else if (line == half + 1)
        print "  …"
  }
  if (failures > shown)
    print "\n… and " failures - shown " more, in build/tests"
  if (status && !failures)
    failures = 1
  print passed + 0 " passed, " failures + 0 " failed"
}
