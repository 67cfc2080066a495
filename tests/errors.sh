#!/bin/sh
# errors.sh FOLDER: whoever asks one of the programs there for what it can't do reads why, in their own words.
while IFS='|' read -r words reason; do
    said=$("$1"/$words 2>&1 </dev/null) && echo "$words: no error" && exit 1
    case $said in *"$reason"*) ;; *) echo "$words: $said" && exit 1 ;; esac
done <<END
drive --data /nowhere --save errors|no game data in /nowhere
drive --seed abc|abc isn't a number
look --help|usage: look
look people/citizen_01 errors.png size 0 0|width and height have to be above 0
scenarios RepairTest|usage: scenarios
sheets table nothing 1|nothing/1.json
sheets table lotteries Prizes|Prizes isn't the number of a sheet
END
