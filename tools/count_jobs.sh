#!/bin/bash
# Prints how many compilers or linters can run at once. One takes up to 0.8 GB.
memory=$(awk '/^MemAvailable:/ {print $2}' /proc/meminfo)  # kB
# A container often has less than the machine. Its limit is in the first of these files, or in the second with version 1
# of control groups.
while read -r limit; do
  if [ "$limit" != max ] && ((limit / 1024 < memory)); then memory=$((limit / 1024)); fi
done < <(cat /sys/fs/cgroup/{memory.max,memory/memory.limit_in_bytes} 2>/dev/null)
most=$(($(nproc) + 2))  # as many as Ninja starts
fitting=$((memory < 800000 ? 1 : memory / 800000))
echo $((fitting < most ? fitting : most))
