#!/bin/sh
# other_types.sh DRIVE FOLDER, from the project's folder: only data/settings/departments.txt knows what departments are
# for. So with other names for all their types, people still report, study, arrest and question as before.
set -e
rm -rf "$2"
mkdir -p "$2"
cp -rs "$PWD/data" "$2"
for type in $(sed -n 's/^\([A-Z][A-Za-z]*\) .*/\1/p' data/settings/departments.txt); do
    sed -i "s/\"type\": \"$type\"/\"type\": \"My$type\"/" "$2/data/gamedata/zones.json"
    sed -i "s/^$type /My$type /" "$2/data/settings/departments.txt"
    key=$(echo "$type" | tr a-z A-Z)
    sed -i "/\"${key}_/{p;s/$key/MY$key/}" "$2/data/texts/EN/ZONES.json"
done
"$1" --data "$2/data" --save "$2/save" tests/drive/interrogation.txt
